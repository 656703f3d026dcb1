/**
 * The `allow` attribute of frames that show pages from bots. Such a page cannot take the focus, and with it what the user
 * types, before they have clicked in it. Only browsers with the feature `BlockingFocusWithoutUserActivation` apply this;
 * the desktop window's has it.
 */
export const BOT_PAGE_POLICY = "focus-without-user-activation 'none'";
