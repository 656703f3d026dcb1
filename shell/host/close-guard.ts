import type { DevTools } from "./devtools";
import type { PageMessages } from "./page-messages";

interface Options {
  readonly devtools: DevTools;
  readonly session: string;
  readonly messages: PageMessages;
  /** The user pressed the window's close button. Returns whether the window stays. */
  readonly closing: () => boolean;
}

/** The browser ignores the listener until the user has interacted with the document; the shell's gesture counts. */
const ASK_BEFORE_UNLOAD = `addEventListener("beforeunload", (event) => event.isTrusted && event.preventDefault())`;

/**
 * Lets the shell keep the window when its close button is pressed. The browser has no event for that button, but it
 * asks the page's `beforeunload` listeners, and lets the shell answer the question that they raise before the user sees
 * it.
 */
export function guardClose({ devtools, session, messages, closing }: Options): void {
  let isNavigating = false;
  devtools.on("Page.frameStartedNavigating", ({ navigationType }, from) => {
    if (from === session && !/sameDocument/i.test(navigationType)) isNavigating = true;
  });
  devtools.on("Page.frameNavigated", ({ frame }, from) => {
    if (from === session && !frame.parentId) isNavigating = false;
  });
  devtools.on("Page.javascriptDialogOpening", ({ type }, from) => {
    if (from !== session || type !== "beforeunload") return;
    const accept = isNavigating || !closing();
    isNavigating = false;
    devtools.send("Page.handleJavaScriptDialog", { accept }, session).catch(() => {}); // Another client answered.
  });
  messages.runInEach(() => ASK_BEFORE_UNLOAD);
}
