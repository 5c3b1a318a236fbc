// Under Node, screens are drawn only by tests, on the document that those provide.
export { backKey } from './index.web'
