import { gold, icon, ink, night, svg, white } from './svg.mjs'

const hexagon = 'M60 6 106.800 33V87L60 114 13.200 87V33Z'

/** A K in the hexagon of the duty status buttons, made of the line beside a road and a chevron. */
const mark = `
  <path d="${hexagon}" fill="${night}" stroke="${night}" stroke-width="8" stroke-linejoin="round"/>
  <path d="M40 31V89" stroke="${white}" stroke-width="13"/>
  <path d="M84 31 56 60 84 89" fill="none" stroke="${gold}" stroke-width="13"/>`

export const artwork = {
  HomeLogo: { width: 80, height: 80, svg: svg(120, 120, mark) },
  LaunchLogo: {
    width: 200,
    height: 190,
    svg: svg(
      200,
      190,
      `<g transform="translate(40 0)">${mark}</g>
      <text x="100" y="176" text-anchor="middle" font-family="Jost" font-weight="600" font-size="42" fill="${night}">Korvanta</text>`,
    ),
  },
  LoginBackground: { width: 400, height: 400, svg: nightRoad() },
  PushNotification: { width: 200, height: 140, svg: svg(200, 140, notificationDrawing()) },
  Notebook: { width: 200, height: 140, svg: svg(200, 140, inspectionDrawing()) },
  DataSecurity: { width: 186, height: 130, svg: svg(200, 140, backupDrawing()) },
}

/** The square from which phones cut the app's icon. Everything important is in the middle. */
export const appIcon = svg(
  200,
  200,
  `<rect width="200" height="200" fill="${gold}"/><g transform="translate(40 40)">${mark}</g>`,
)

function phone(x) {
  return `<rect x="${x}" y="4" width="72" height="132" rx="11" fill="${ink}"/>
    <rect x="${x + 5}" y="15" width="62" height="106" rx="3" fill="#343947"/>
    <rect x="${x + 27}" y="8" width="18" height="3" rx="1.500" fill="#5A6173"/>`
}

function notificationDrawing() {
  return `${phone(64)}
    <rect x="36" y="34" width="128" height="38" rx="8" fill="${white}"/>
    <circle cx="56" cy="53" r="12" fill="${ink}"/>
    ${icon('bell', { x: 56, y: 53, size: 16, color: gold })}
    <rect x="76" y="44" width="72" height="6" rx="3" fill="${ink}"/>
    <rect x="76" y="56" width="50" height="5" rx="2.500" fill="#9AA1B0"/>
    <rect x="76" y="82" width="48" height="5" rx="2.500" fill="#5A6173"/>
    <rect x="76" y="93" width="34" height="5" rx="2.500" fill="#5A6173"/>`
}

function inspectionDrawing() {
  const rows = [0, 1, 2, 3, 4].map(i => `M46 ${46 + i * 13}h108`).join('')
  const hours = [0, 1, 2, 3, 4, 5, 6].map(i => `M${46 + i * 18} 46v52`).join('')
  return `<rect x="32" y="8" width="136" height="112" rx="9" fill="${white}"/>
    <path d="M41 8H159a9 9 0 0 1 9 9V32H32V17a9 9 0 0 1 9-9" fill="${ink}"/>
    <rect x="46" y="17" width="48" height="6" rx="3" fill="${gold}"/>
    <path d="${rows}${hours}" stroke="#C3C8D2" stroke-width="1.500"/>
    <path d="M46 52.500H73V78.500H109V91.500H127V52.500H154" fill="none" stroke="${ink}" stroke-width="4" stroke-linejoin="round"/>
    ${icon('shield', { x: 154, y: 108, size: 62, color: gold })}
    ${icon('shield-check', { x: 154, y: 108, size: 54, color: ink })}`
}

function backupDrawing() {
  return `${phone(22)}
    ${icon('bluetooth', { x: 58, y: 92, size: 30, color: gold })}
    ${icon('cloud', { x: 128, y: 56, size: 140, color: gold })}
    ${icon('cloud', { x: 128, y: 56, size: 126, color: white })}
    ${icon('lock', { x: 128, y: 58, size: 44, color: ink })}`
}

/** Draws hills and a road at night, in dark colors that keep white text readable everywhere. */
function nightRoad() {
  const hills = [
    ['#13161D', 'M0 520 180 430 360 500 560 400 760 490 980 410 1200 510V1200H0Z'],
    ['#171A22', 'M0 620 240 560 470 610 700 550 930 610 1200 570V1200H0Z'],
    ['#12141A', 'M0 700H1200V1200H0Z'],
  ]
  const road = `<path d="M588 700H612L960 1200H240Z" fill="#1B1E27"/>`
  const dashes = [
    [712, 724],
    [744, 766],
    [796, 832],
    [880, 940],
    [1010, 1110],
  ].map(([top, bottom]) => {
    const half = y => ((y - 700) / 500) * 14 + 0.8
    return `M${600 - half(top)} ${top}H${600 + half(top)}L${600 + half(bottom)} ${bottom}H${600 - half(bottom)}Z`
  })
  return svg(
    1200,
    1200,
    `<rect width="1200" height="1200" fill="${night}"/>
    ${hills.map(([color, path]) => `<path d="${path}" fill="${color}"/>`).join('')}
    ${road}<path d="${dashes.join('')}" fill="#5A4B12"/>`,
  )
}
