/** Describes how one member of the bridge object behaves. */
export type Way =
  /** Sends its arguments and resolves with the handler's result. */
  | { readonly way: "ask"; readonly channel: string }
  /** Sends its arguments without waiting for a result. */
  | { readonly way: "tell"; readonly channel: string }
  /** Subscribes to a channel. Payloads queued before the subscription are fetched from `pendingChannel`. */
  | { readonly way: "hear"; readonly channel: string; readonly waited?: string }
  /** Resolves to the path of a dropped or picked file; "" if it is not a file on disk. */
  | { readonly way: "path" }
  | { readonly way: "always"; readonly answer: unknown }
  /** Returns a fixed result synchronously. */
  | { readonly way: "at-once"; readonly answer: unknown }
  | { readonly way: "never" }
  | { readonly way: "value"; readonly value: unknown };

/** The members of the bridge object, or of one of its namespaces. */
export interface BridgePlan {
  readonly [member: string]: Way | BridgePlan;
}
