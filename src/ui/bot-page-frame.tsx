import { type ComponentProps, type RefObject, useEffect, useEffectEvent, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { watchForStolenFocus } from "./stolen-focus";

interface BotPageFrameProps extends Omit<ComponentProps<"iframe">, "ref" | "allow"> {
  readonly title: string;
  readonly ref?: RefObject<HTMLIFrameElement | null>;
  /** Called when a new element has replaced the frame. Only callers that set the address themselves need it. */
  readonly onReplace?: () => void;
}

/**
 * The `allow` attribute of frames that show pages from bots. Such a page cannot take the focus, and with it what the user
 * types, before they have clicked in it. Only browsers with the feature `BlockingFocusWithoutUserActivation` apply this;
 * the desktop window's has it.
 */
export const BOT_PAGE_POLICY = "focus-without-user-activation 'none'";

/** A frame for a page from a bot. It starts anew if the page takes the focus from a user who has left it to type. */
export function BotPageFrame({ ref, title, onReplace, ...attributes }: BotPageFrameProps) {
  const ownRef = useRef<HTMLIFrameElement>(null);
  const frame = ref ?? ownRef;
  const [replacements, setReplacements] = useState(0);
  const replace = useEffectEvent(() => {
    // At once, because every key press until then reaches the page.
    flushSync(() => setReplacements((count) => count + 1));
    onReplace?.();
  });
  useEffect(() => watchForStolenFocus(frame, () => replace()), [frame]);
  return <iframe key={replacements} ref={frame} title={title} allow={BOT_PAGE_POLICY} {...attributes} />;
}
