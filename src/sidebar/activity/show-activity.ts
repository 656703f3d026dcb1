const SHOW_ACTIVITY_EVENT = "orvane:show-activity";

/** Opens the activity panel, or switches it to this bot. */
export function showActivityPanel(botId: string): void {
  window.dispatchEvent(new CustomEvent(SHOW_ACTIVITY_EVENT, { detail: { botId } }));
}

/** Subscribes to `showActivityPanel` calls. Returns the unsubscribe function. */
export function onShowActivity(show: (botId: string) => void): () => void {
  const listener = (event: Event) => {
    if (event instanceof CustomEvent) show(event.detail.botId);
  };
  window.addEventListener(SHOW_ACTIVITY_EVENT, listener);
  return () => window.removeEventListener(SHOW_ACTIVITY_EVENT, listener);
}
