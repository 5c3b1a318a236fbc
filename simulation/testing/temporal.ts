import { installImplementation } from 'temporal-polyfill/shim'

// Tests change the clock of `Date`. The polyfill uses that clock, but the Temporal that comes with
// newer versions of Node has its own. So this replaces it.
installImplementation()
