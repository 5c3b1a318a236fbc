export interface Services {
  store: unknown
}
