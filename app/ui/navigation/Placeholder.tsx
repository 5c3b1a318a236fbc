import { Button } from 'app/ui/components/Button'
import { backButton, menuButton } from 'app/ui/components/headerButtons'
import { Screen } from 'app/ui/components/Screen'
import { use } from 'react'
import { RouteContext } from './RouteContext'

interface PlaceholderProps {
  /** The parameters and exits of the route. */
  // biome-ignore lint/suspicious/noExplicitAny: it stands for screens with any properties
  [name: string]: any
}

/** A screen that isn't written yet: its name, and a button for each of its exits. */
export function Placeholder({ onShowMenu, fromMenu = true, ...props }: PlaceholderProps) {
  const { routeName } = use(RouteContext)!
  const goBack = props.onBack ?? props.onCancel ?? props.onClose
  const left = onShowMenu && fromMenu ? menuButton(onShowMenu) : goBack && backButton(goBack)
  const exits = Object.keys(props).filter(key => key.startsWith('on') && props[key] !== goBack)
  return (
    <Screen
      header={{ title: routeName, left }}
      bodyStyle={{ alignItems: 'center', justifyContent: 'center', gap: 8 }}
    >
      {exits.map(exit => (
        <Button key={exit} text={exit.slice(2)} onPress={() => props[exit]()} />
      ))}
    </Screen>
  )
}
