/**
 * A photo that the driver took or chose in the form. A field of the type "file" accepts nothing
 * else: if it accepted text, a form could name any file on the phone.
 */
export class PickedPhoto {
  constructor(readonly path: string) {}

  toString() {
    return this.path
  }
}
