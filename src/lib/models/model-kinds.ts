/** A model of the person's own Claude plan. It runs only in a session of theirs that is signed in to Claude. */
export function isSubscriptionModel(modelId: string): boolean {
  return /^(?:zendrel\/)?claude-subscription\//.test(modelId);
}

/** A model that runs only in the person's own session. */
export function isCursorModel(modelId: string): boolean {
  return /^(?:zendrel\/)?cursor\//.test(modelId);
}
