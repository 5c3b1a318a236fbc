import 'maplibre-gl/dist/maplibre-gl-csp-worker'
