/**
 * Gives the library's separate build the usual types, and its worker `any`.
 */
declare module 'maplibre-gl/dist/maplibre-gl-csp' {
  export * from 'maplibre-gl'
}

declare module 'maplibre-gl/dist/maplibre-gl-csp-worker'
