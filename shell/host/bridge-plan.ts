/** Describes how one member of the bridge object behaves. */
export type MemberSpec =
  /** Sends its arguments and resolves with the handler's result. */
  | { readonly kind: "invoke"; readonly channel: string }
  /** Sends its arguments without waiting for a result. */
  | { readonly kind: "send"; readonly channel: string }
  /**
   * Subscribes to a channel. `pendingChannel` returns what the listener gets first: one payload, or a queue of them.
   */
  | { readonly kind: "subscribe"; readonly channel: string; readonly pendingChannel?: string }
  /** Registers a handler for the shell's `{ id, op, tokens }` requests. A handler that fails replies null. */
  | { readonly kind: "serve"; readonly channel: string; readonly replyChannel: string }
  /** Resolves to the path of a dropped or picked file; "" if it is not a file on disk. */
  | { readonly kind: "path" }
  | { readonly kind: "resolve"; readonly result: unknown }
  /** Returns a fixed result synchronously. */
  | { readonly kind: "return"; readonly result: unknown }
  | { readonly kind: "reject" }
  | { readonly kind: "value"; readonly value: unknown };

/** The members of the bridge object, or of one of its namespaces. */
export interface BridgePlan {
  readonly [member: string]: MemberSpec | BridgePlan;
}
