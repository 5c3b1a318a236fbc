// Browsers only accept push messages from their maker's services, which require an account.
export { push } from './index.node'
