/** The phone layout's screens, in navigation order. */
export const PHONE_TABS = ["home", "threads", "chat"] as const;

export type PhoneTab = (typeof PHONE_TABS)[number];

type Navigator = (tab: PhoneTab) => void;

let navigator: Navigator | undefined;

/**
 * Registers the function that switches the phone's screens, replacing an earlier one. Returns a function that
 * unregisters it.
 */
export function registerPhoneNavigator(go: Navigator): () => void {
  navigator = go;
  return () => {
    if (navigator === go) navigator = undefined;
  };
}

/** Switches the phone's screen. Does nothing in the other layouts, so any component may call it after a selection. */
export const phoneNav = {
  go: (tab: PhoneTab) => navigator?.(tab),
  openHome: () => navigator?.("home"),
  openThreads: () => navigator?.("threads"),
  openChat: () => navigator?.("chat"),
};
