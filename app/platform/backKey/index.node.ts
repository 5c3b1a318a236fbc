// Under Node, only tests render screens, and they provide a document.
export { backKey } from './index.web'
