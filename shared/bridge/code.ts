import type { CodeNews } from "../code/news";
import type { AuthState } from "../code/session";

type Result = { readonly ok: true } | { readonly ok: false; readonly reason: string };

/** Controls the code-agent application embedded in the window. */
export interface CodeBridge {
  readonly show: () => Promise<Result>;
  readonly hide: () => Promise<Result>;
  readonly isVisible: () => Promise<boolean>;
  /** Called when the shell shows the code application without a request from the page. */
  readonly onShown: (listener: () => void) => () => void;
  /** Called with the new mode when the user switches from code to another mode. */
  readonly onHidden: (listener: (mode: "design" | "orvane") => void) => () => void;
  /** Reports how many chats of the code application wait for the user, now and after each change. */
  readonly onWaiting: (listener: (count: number) => void) => () => void;
  /** Subscribes to notifications of chats that the user is not looking at. */
  readonly onNews: (listener: (news: CodeNews) => void) => () => void;
  /** Opens the chat or page that a link of the code application names. */
  readonly openLink: (link: string) => void;
  /**
   * Reports the page's sign-in state. `userId` is undefined if nobody is signed in, or if the platform could not be
   * reached.
   */
  readonly reportAuth: (state: AuthState, userId: string | undefined) => void;
  /** Reports which modes the page offers besides chat and code. */
  readonly reportModes: (modes: readonly string[]) => void;
  /** Lets the code application sign out while the page's session is still valid. */
  readonly beforeSignOut: () => Promise<void>;
  readonly openChat: (projectId: string, sessionId: string) => Promise<boolean>;
  /** Registers the handler for the code application's requests for the page's sign-in session. */
  readonly serveSession: (handler: (operation: string, tokens: unknown) => unknown) => () => void;
}
