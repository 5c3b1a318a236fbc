export interface ImagePicker {
  /** Returns the path of a temporary file, or null if the driver cancels. */
  takePhoto(options?: PhotoOptions & { frontCamera?: boolean }): Promise<string | null>
  choosePhoto(options?: PhotoOptions): Promise<string | null>
}

export interface PhotoOptions {
  /** Crops the photo to this shape, and scales it to this many pixels. */
  cropTo?: { width: number; height: number }
  /** Scales a larger photo down until its longer side has this many pixels. */
  maxSide?: number
  /** Quality of the JPEG file, up to 1. */
  quality?: number
}

/** The driver or the phone doesn't allow the use of the camera. */
export class CameraRefusedError extends Error {
  override name = 'CameraRefusedError'
}
