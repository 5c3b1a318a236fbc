interface ErrorOptions {
  /** Replaces the standard text of the code. */
  message?: string | null
  /** Every other option becomes a property of the error. */
  [field: string]: unknown
}

/**
 * Creates a class of errors that have a code for what went wrong. Each code is also a constant of
 * the class. A code without a text throws an error with the message `unknownCode`.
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

    /** Returns true for an error of this class that has one of the codes. */
    static matchesCode(error: unknown, ...codes: string[]): boolean {
      return error instanceof CodedError && codes.includes(error.code)
    }
  }
  return Object.assign(CodedError, codes)
}
