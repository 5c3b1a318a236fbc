declare const payload: unique symbol

/**
 * The type of an action. It is a plain text, but the compiler knows which fields the action has.
 */
export type ActionType<Payload = unknown> = string & { readonly [payload]: Payload }

/** An action with all its fields. */
export type ActionWith<Payload> = { type: ActionType<Payload> } & NoInfer<Payload>

/** Rejects an action that lacks a field of its type, or has a different one. */
export type DispatchAction = <Payload>(action: ActionWith<Payload>) => unknown

/** Declares an action by its name and its fields. */
export const actionType = <Payload = unknown>(type: string) => type as ActionType<Payload>

export const isOfType = <Payload>(
  action: { type: string },
  type: ActionType<Payload>,
): action is ActionWith<Payload> => action.type === type
