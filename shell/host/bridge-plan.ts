/** How one member of the bridge object works. */
export type Way =
  /** Sends its parameters and waits for the answer. */
  | { readonly way: "ask"; readonly channel: string }
  /** Sends its parameters and does not wait. */
  | { readonly way: "tell"; readonly channel: string }
  /** Subscribes; what had waited for a subscriber is asked for first. */
  | { readonly way: "hear"; readonly channel: string; readonly waited?: string }
  /** Answers where a dropped or picked file lies, or "" when it lies nowhere. */
  | { readonly way: "path" }
  | { readonly way: "always"; readonly answer: unknown }
  /** The same without a promise. */
  | { readonly way: "at-once"; readonly answer: unknown }
  | { readonly way: "never" }
  | { readonly way: "value"; readonly value: unknown };

/** The members of the bridge object, or of one of its namespaces. */
export interface BridgePlan {
  readonly [member: string]: Way | BridgePlan;
}
