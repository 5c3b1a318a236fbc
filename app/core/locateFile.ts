/**
 * Returns the path of a file that is stored by its name, because an app update may move its
 * folders. Paths and addresses are returned unchanged.
 */
export const locateFile = (folder: string, name: string, prefix = '') =>
  /^(\/|\w+:.*\/)/.test(name) ? name : `${folder}/${prefix}${name}`
