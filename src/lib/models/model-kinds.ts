/**
 * Whether the model belongs to the user's own Claude plan. Such a model runs only in the user's sessions that are
 * signed in to Claude.
 */
export function isSubscriptionModel(modelId: string): boolean {
  return /^(?:zendrel\/)?claude-subscription\//.test(modelId);
}

/** Whether the model belongs to the user's own Cursor plan. Such models run only in the user's own sessions. */
export function isCursorModel(modelId: string): boolean {
  return /^(?:zendrel\/)?cursor\//.test(modelId);
}
