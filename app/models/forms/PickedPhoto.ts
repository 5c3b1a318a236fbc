/**
 * A photo that the driver has taken or chosen in the form. Nothing else answers a field of the type
 * "file": a form's own text could name any file of the phone.
 */
export class PickedPhoto {
  constructor(readonly path: string) {}

  toString() {
    return this.path
  }
}
