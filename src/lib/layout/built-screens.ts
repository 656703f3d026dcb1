/** The screens, panels and dialogs that something else leads to. */
export type Screen =
  | "today"
  | "responsibilities"
  | "routines"
  | "connected-apps"
  | "deployments"
  | "marketplace"
  | "app-settings"
  | "bot-settings"
  | "shortcuts"
  | "new-bot"
  | "group-chats"
  | "recipes";

/**
 * Those that are there by now. What leads to another one is not offered, so that nobody meets a button without effect.
 * A screen joins when it first opens; once all have, this file goes.
 */
const BUILT: ReadonlySet<Screen> = new Set<Screen>(["shortcuts"]);

export function isBuilt(screen: Screen): boolean {
  return BUILT.has(screen);
}
