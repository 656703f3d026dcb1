import { reasonOf } from "@shared/errors/reason";
import { Observable } from "@/lib/observable/observable";

/**
 * A message above every screen, dialog and mode. It outlives the component that caused it, so an operation can report
 * its outcome after the user has left its screen. `NoticeHost` renders the notices.
 */
export interface AppNotice extends NoticeContent {
  readonly id: string;
}

export interface NoticeContent {
  readonly text: string;
  /** Names the operation if the text alone does not. */
  readonly title?: string;
  readonly isError?: boolean;
  readonly action?: NoticeAction;
  /** How long the notice shows, in milliseconds of a visible window. Infinity keeps it until the user closes it. */
  readonly shownMs?: number;
}

export interface NoticeAction {
  readonly label: string;
  /** Runs the notice's action. The notice closes first. */
  run(): void;
}

export const NOTICE_SHOWN_MS = 6000;

export const shownNotices = new Observable<{ readonly notices: readonly AppNotice[] }>({ notices: [] });

/** Shows a notice below the earlier ones, replacing one with the same text. Returns a function that closes it. */
export function showNotice(content: NoticeContent): () => void {
  const id = crypto.randomUUID();
  const others = shownNotices
    .get()
    .notices.filter(({ text, title }) => text !== content.text || title !== content.title);
  shownNotices.change({ notices: [...others, { ...content, id }] });
  return () => closeNotice(id);
}

export function showError(error: unknown, content: Omit<NoticeContent, "text" | "isError"> = {}): () => void {
  return showNotice({ ...content, text: reasonOf(error), isError: true });
}

/** Shows the notice that the operation resolves to, if any. If the operation fails, shows the error. */
export function reportOutcome(operation: Promise<NoticeContent | undefined>): void {
  operation.then((notice) => notice && showNotice(notice), showError);
}

export function closeNotice(id: string): void {
  shownNotices.change({ notices: shownNotices.get().notices.filter((notice) => notice.id !== id) });
}

/** Closes all notices at sign-out, because they concern the user who signs out. */
export function closeAllNotices(): void {
  shownNotices.change({ notices: [] });
}
