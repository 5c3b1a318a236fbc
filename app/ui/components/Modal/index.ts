export { ModalProvider } from './ModalProvider'
export { ModalProxy, type ModalProxyProps } from './ModalProxy'
