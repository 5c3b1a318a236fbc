// Installs Temporal only if the JavaScript engine doesn't have it.
import 'temporal-polyfill/global'
