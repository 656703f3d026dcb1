import { ignored } from "@shared/errors/ignored";
import type { DevTools } from "./devtools";
import { BINDING, type PageMessages } from "./page-messages";

interface Options {
  readonly devtools: DevTools;
  readonly session: string;
  /** The DevTools id of the window's page, which is also the id of its main frame. */
  readonly pageId: string;
  readonly messages: PageMessages;
  /** Called when the user clicks the window's close button. Returns whether to keep the window open. */
  readonly closing: () => boolean;
}

/** The longest time between the start of a navigation and its `beforeunload` dialog. */
const MAX_QUESTION_DELAY_MS = 2000;

/** Dispatches `beforeunload` to the page's own listeners. Evaluates to true if one of them asks for a confirmation. */
export const PAGE_OBJECTS = `!dispatchEvent(new Event("beforeunload", { cancelable: true }))`;

/** The message that a document sends just before its `beforeunload` dialog if the page itself has unsaved changes. */
const UNSAVED = JSON.stringify({ kind: "unsaved" });

/**
 * Makes the browser open a `beforeunload` dialog whenever the page unloads. Browsers do that only after the user has
 * interacted with the document; `runInEachDocument` counts as an interaction, because it evaluates the script with a
 * user gesture.
 */
const ASK_BEFORE_UNLOAD = `addEventListener("beforeunload", (event) => {
  if (!event.isTrusted) return;
  if (${PAGE_OBJECTS}) ${BINDING}('${UNSAVED}');
  event.preventDefault();
})`;

/**
 * Lets the shell keep the window open when its close button is clicked. The browser has no event for that button, but
 * it fires `beforeunload`, and DevTools lets the shell accept or dismiss the dialog that follows. If the page itself
 * has unsaved changes, the dialog is left to the user.
 */
export function guardClose({ devtools, session, pageId, messages, closing }: Options): void {
  /** When the navigation in progress started, in milliseconds; 0 if there is none. */
  let navigatingSince = 0;
  let isUnsaved = false;
  const markNavigation = ({ frameId }: { readonly frameId: string }) => {
    if (frameId === pageId) navigatingSince = Date.now();
  };
  // For navigations that the page starts, the browser opens the dialog before it emits `frameStartedNavigating`.
  devtools.on("Page.frameRequestedNavigation", markNavigation);
  devtools.on("Page.frameStartedNavigating", (event) => {
    if (!/sameDocument/i.test(event.navigationType)) markNavigation(event);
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
    // A download or a change of the URL's fragment also starts like a navigation, but opens no dialog. Hence the time
    // limit.
    const isNavigating = Date.now() - navigatingSince < MAX_QUESTION_DELAY_MS;
    navigatingSince = 0;
    const accept = isNavigating || !closing();
    const isForUser = accept && isUnsaved;
    isUnsaved = false;
    if (isForUser) return;
    devtools
      .send("Page.handleJavaScriptDialog", { accept }, session)
      .catch(ignored("another DevTools client has closed the dialog"));
  });
  messages.runInEachDocument(() => ASK_BEFORE_UNLOAD);
}
