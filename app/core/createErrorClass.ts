interface ErrorOptions {
  /** In place of the code's own text. */
  message?: string | null
  /** Everything else becomes a property of the error. */
  [field: string]: unknown
}

/**
 * Makes a type of errors that tell what went wrong by a code; each code is also a constant of the
 * type. A code without a text is refused with `unknownCode`.
 */
export function createErrorClass<Codes extends object>(
  name: string,
  codes: Codes,
  getMessage: (code: string) => string | undefined,
  unknownCode: string,
) {
  class CodedError extends Error {
    override readonly name = name
    readonly code: string

    constructor(code: string, { message, ...fields }: ErrorOptions = {}) {
      const text = message || getMessage(code)
      if (!text) throw new Error(unknownCode)
      super(text)
      this.code = code
      Object.assign(this, fields)
      Error.captureStackTrace?.(this, new.target)
    }

    /** Whether it is an error of this type, with one of the codes. */
    static matchesCode(error: unknown, ...codes: string[]): boolean {
      return error instanceof CodedError && codes.includes(error.code)
    }
  }
  return Object.assign(CodedError, codes)
}
