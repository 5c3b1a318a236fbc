export interface ImagePicker {
  /** The path of a temporary file; null when the driver backs out. */
  takePhoto(options?: PhotoOptions & { frontCamera?: boolean }): Promise<string | null>
  choosePhoto(options?: PhotoOptions): Promise<string | null>
}

export interface PhotoOptions {
  /** Cuts the photo to this shape and scales it to as many pixels. */
  cropTo?: { width: number; height: number }
}
