// A browser takes push messages only from the services of its maker, which need an account.
export { push } from './index.node'
