export interface ImagePicker {
  /** The path of a temporary file; null when the driver backs out. */
  takePhoto(options?: PhotoOptions & { frontCamera?: boolean }): Promise<string | null>
  choosePhoto(options?: PhotoOptions): Promise<string | null>
}

export interface PhotoOptions {
  /** Cuts the photo to this shape and scales it to as many pixels. */
  cropTo?: { width: number; height: number }
  /** Scales a larger photo down, until its longer side has as many pixels. */
  maxSide?: number
  /** Of the JPEG file, up to 1. */
  quality?: number
}

/** The driver, or the phone, doesn't allow the camera. */
export class CameraRefusedError extends Error {
  override name = 'CameraRefusedError'
}
