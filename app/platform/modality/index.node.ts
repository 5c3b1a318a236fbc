// Under Node, only tests render screens, and they provide a document.
export { modality } from './index.web'
