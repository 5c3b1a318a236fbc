/** Texts by key that outlive the application. */
export interface KeyValue {
  getItem(key: string): Promise<string | null>
  setItem(key: string, text: string): Promise<void>
  removeItem(key: string): Promise<void>
}
