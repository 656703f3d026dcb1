type Answer = { readonly ok: true } | { readonly ok: false; readonly reason: string };

/** The code-agent application inside the window. */
export interface CodeBridge {
  readonly show: () => Promise<Answer>;
  readonly hide: () => Promise<Answer>;
  readonly isVisible: () => Promise<boolean>;
  /** The window showed it by itself. */
  readonly onShown: (listener: () => void) => () => void;
  /** With the mode that the person went to. */
  readonly onHidden: (listener: (mode: "design" | "orvane") => void) => () => void;
  readonly reportAuth: (state: "signed-in" | "signed-out" | "needs-email" | "unknown") => void;
  /** Which modes the page offers besides its own and this one. */
  readonly reportModes: (modes: readonly string[]) => void;
  /** Lets it sign out while the page's session still works. */
  readonly beforeSignOut: () => Promise<void>;
  readonly openChat: (projectId: string, sessionId: string) => Promise<boolean>;
  /** Answers its questions for the page's own sign-in. */
  readonly serveSession: (answer: (operation: string, tokens: unknown) => unknown) => () => void;
}
