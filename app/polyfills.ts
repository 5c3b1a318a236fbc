// Installs Temporal only where the engine has none of its own.
import 'temporal-polyfill/global'
