const SHOW_ACTIVITY_EVENT = "orvane:show-activity";

/** Opens the panel that follows a bot's steps, or turns it to this bot. */
export function showActivityPanel(botId: string): void {
  window.dispatchEvent(new CustomEvent(SHOW_ACTIVITY_EVENT, { detail: { botId } }));
}

/** Calls back with the bot whenever the panel is asked for. */
export function onShowActivity(show: (botId: string) => void): () => void {
  const answer = (event: Event) => {
    if (event instanceof CustomEvent) show(event.detail.botId);
  };
  window.addEventListener(SHOW_ACTIVITY_EVENT, answer);
  return () => window.removeEventListener(SHOW_ACTIVITY_EVENT, answer);
}
