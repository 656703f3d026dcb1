import { Observable } from "@/lib/observable/observable";
import { isShallowEqual } from "@/lib/records/structural-sharing";
import type { IdePhoto } from "./photo-to-jpeg";

export const MAX_PHOTOS = 4;

export interface ChatDraft {
  readonly text: string;
  readonly photos: readonly IdePhoto[];
}

const EMPTY: ChatDraft = { text: "", photos: [] };

/** Drafts outlive the screen of their chat: a message that could not be sent returns to its draft. */
const drafts = new Map<string, Observable<ChatDraft>>();

export function chatDraft(agentId: string): Observable<ChatDraft> {
  const known = drafts.get(agentId);
  if (known) return known;
  const draft = new Observable(EMPTY);
  drafts.set(agentId, draft);
  return draft;
}

/** A message on its way. */
export interface TakenDraft extends ChatDraft {
  readonly attemptId: string;
}

/** The message of each draft of which it is not known whether the computer has it. */
const unanswered = new WeakMap<Observable<ChatDraft>, TakenDraft>();

/** Empties the draft. Returns what it held, with the id of the last attempt if that failed with the same content. */
export function takeDraft(draft: Observable<ChatDraft>): TakenDraft {
  const { text, photos } = draft.get();
  draft.change(EMPTY);
  const last = unanswered.get(draft);
  const isSame = last?.text === text && isShallowEqual(last.photos, photos);
  return { text, photos, attemptId: isSame ? last.attemptId : crypto.randomUUID() };
}

/** Puts a message that was not sent, or may not have been, before what the user has written since. */
export function returnToDraft(draft: Observable<ChatDraft>, message: TakenDraft, isRefused: boolean): void {
  const { text, photos } = message;
  if (isRefused) unanswered.delete(draft);
  else unanswered.set(draft, message);
  const since = draft.get();
  draft.change({
    text: [text, since.text].filter((part) => part.trim()).join("\n\n"),
    photos: [...photos, ...since.photos],
  });
}
