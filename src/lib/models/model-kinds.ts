/**
 * Whether the model belongs to the user's own Claude plan. It runs only in their sessions that are signed in to Claude.
 */
export function isSubscriptionModel(modelId: string): boolean {
  return /^(?:zendrel\/)?claude-subscription\//.test(modelId);
}

/** These models run only in the user's own sessions. */
export function isCursorModel(modelId: string): boolean {
  return /^(?:zendrel\/)?cursor\//.test(modelId);
}
