export interface Fonts {
  /** Lets text use the font by this name. Resolves when text is drawn with it. */
  load(name: string, file: number): Promise<void>
}
