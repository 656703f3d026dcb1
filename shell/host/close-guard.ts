import { ignored } from "@shared/errors/ignored";
import type { DevTools } from "./devtools";
import { BINDING, type PageMessages } from "./page-messages";

interface Options {
  readonly devtools: DevTools;
  readonly session: string;
  /** The id of the window's page, and of its main frame. */
  readonly pageId: string;
  readonly messages: PageMessages;
  /** The user pressed the window's close button. Returns whether the window stays. */
  readonly closing: () => boolean;
}

/** The longest time between the start of a navigation and its question. */
const MAX_QUESTION_DELAY_MS = 2000;

/** Sends `beforeunload` to the page's own listeners. True if one of them wants the user to be asked. */
export const PAGE_OBJECTS = `!dispatchEvent(new Event("beforeunload", { cancelable: true }))`;

/** What the document sends right before the question, if the page itself has raised it. */
const UNSAVED = JSON.stringify({ kind: "unsaved" });

/** The browser ignores the listener until the user has interacted with the document; the shell's gesture counts. */
const ASK_BEFORE_UNLOAD = `addEventListener("beforeunload", (event) => {
  if (!event.isTrusted) return;
  if (${PAGE_OBJECTS}) ${BINDING}('${UNSAVED}');
  event.preventDefault();
})`;

/**
 * Lets the shell keep the window when its close button is pressed. The browser has no event for that button, but it
 * asks the page's `beforeunload` listeners, and lets the shell answer the question that they raise. The shell leaves the
 * question to the user if the page itself has raised it.
 */
export function guardClose({ devtools, session, pageId, messages, closing }: Options): void {
  /** When the page last started to leave its document; 0 once it has. */
  let navigatingSince = 0;
  let isUnsaved = false;
  const navigates = ({ frameId }: { readonly frameId: string }) => {
    if (frameId === pageId) navigatingSince = Date.now();
  };
  // The page's own navigations ask their question before they start.
  devtools.on("Page.frameRequestedNavigation", navigates);
  devtools.on("Page.frameStartedNavigating", (event) => {
    if (!/sameDocument/i.test(event.navigationType)) navigates(event);
  });
  devtools.on("Page.frameNavigated", ({ frame }) => {
    if (frame.id !== pageId) return;
    navigatingSince = 0;
    isUnsaved = false;
  });
  devtools.on("Runtime.bindingCalled", ({ payload }, from) => {
    if (from === session && payload === UNSAVED) isUnsaved = true;
  });
  devtools.on("Page.javascriptDialogOpening", ({ type }, from) => {
    if (from !== session || type !== "beforeunload") return;
    // A download or a change of the address's fragment starts like a navigation, but asks nothing.
    const isNavigating = Date.now() - navigatingSince < MAX_QUESTION_DELAY_MS;
    navigatingSince = 0;
    const accept = isNavigating || !closing();
    const isForUser = accept && isUnsaved;
    isUnsaved = false;
    if (isForUser) return;
    devtools.send("Page.handleJavaScriptDialog", { accept }, session).catch(ignored("another client answered"));
  });
  messages.runInEach(() => ASK_BEFORE_UNLOAD);
}
