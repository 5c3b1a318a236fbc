/** Stores texts by key, even when the app ends. */
export interface KeyValue {
  getItem(key: string): Promise<string | null>
  setItem(key: string, text: string): Promise<void>
  removeItem(key: string): Promise<void>
}
