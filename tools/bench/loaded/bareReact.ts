/*
 * Draws a noted screen with React and nothing else, once its button is pressed, which gives
 * `timeFloor` a time to compare the app with.
 */
import { createElement, type ReactNode, useState } from 'react'
import { createRoot } from 'react-dom/client'
import type { Drawn, DrawnElement } from './noteScreen'

/** Shows a button that draws these elements when it is pressed. */
function Page({ screen }: { screen: DrawnElement }) {
  const [isDrawn, setDrawn] = useState(false)
  const button = createElement('button', { type: 'button', onClick: () => setDrawn(true) }, 'Draw')
  return [button, isDrawn && draw(screen)]
}

const draw = (drawn: Drawn): ReactNode =>
  typeof drawn === 'string'
    ? drawn
    : createElement(
        drawn.tag,
        { ...drawn.attributes, style: drawn.style },
        ...drawn.children.map(draw),
      )

const root = createRoot(document.body.appendChild(document.createElement('div')))
let round = 0

/**
 * The new key makes React replace the old `Page`, so `isDrawn` is false again and each round draws
 * from nothing.
 */
export const show = (screen: DrawnElement) =>
  root.render(createElement(Page, { key: round++, screen }))
