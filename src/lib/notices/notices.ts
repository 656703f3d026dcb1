import { reasonOf } from "@shared/errors/reason";
import { Observable } from "@/lib/observable/observable";

/**
 * The messages above every screen, dialog and mode. They outlive the component that caused them, so an operation can
 * report its outcome after the user has left its screen. `NoticeHost` renders them.
 */
export interface AppNotice extends NoticeContent {
  readonly id: string;
}

export interface NoticeContent {
  readonly text: string;
  /** Names the operation, where the text alone would not. */
  readonly title?: string;
  readonly isError?: boolean;
  readonly action?: NoticeAction;
  /** How long it shows; the time runs only while the window is visible. Infinity keeps it until the user closes it. */
  readonly shownMs?: number;
}

export interface NoticeAction {
  readonly label: string;
  /** The notice closes first. */
  run(): void;
}

export const NOTICE_SHOWN_MS = 6000;

export const shownNotices = new Observable<{ readonly notices: readonly AppNotice[] }>({ notices: [] });

/** Shows a notice below the earlier ones, in place of one with the same text. Returns the function that closes it. */
export function showNotice(content: NoticeContent): () => void {
  const id = crypto.randomUUID();
  const others = shownNotices
    .get()
    .notices.filter(({ text, title }) => text !== content.text || title !== content.title);
  shownNotices.change({ notices: [...others, { ...content, id }] });
  return () => closeNotice(id);
}

/** Shows an error in a notice. */
export function showError(error: unknown, content: Omit<NoticeContent, "text" | "isError"> = {}): () => void {
  return showNotice({ ...content, text: reasonOf(error), isError: true });
}

/** Shows the notice that an operation resolves to, if any, or the reason why it failed. */
export function report(operation: Promise<NoticeContent | undefined>): void {
  operation.then((notice) => notice && showNotice(notice), showError);
}

export function closeNotice(id: string): void {
  shownNotices.change({ notices: shownNotices.get().notices.filter((notice) => notice.id !== id) });
}

/** For a sign-out: the notices concern the user who leaves. */
export function closeAllNotices(): void {
  shownNotices.change({ notices: [] });
}
