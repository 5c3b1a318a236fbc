declare const payload: unique symbol

/** The type of an action: a plain text, of which the compiler knows what the action carries. */
export type ActionType<Payload = unknown> = string & { readonly [payload]: Payload }

/** An action with all its fields. */
export type ActionWith<Payload> = { type: ActionType<Payload> } & NoInfer<Payload>

/** Refuses an action that lacks a field of its type, or has another. */
export type DispatchAction = <Payload>(action: ActionWith<Payload>) => unknown

/** Declares an action: its name, and the fields that stand beside its type. */
export const actionType = <Payload = unknown>(type: string) => type as ActionType<Payload>

export const isOfType = <Payload>(
  action: { type: string },
  type: ActionType<Payload>,
): action is ActionWith<Payload> => action.type === type
