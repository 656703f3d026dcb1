import { Observable } from "@/lib/observable/observable";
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

/** Empties the draft. Returns what it held. */
export function takeDraft(draft: Observable<ChatDraft>): ChatDraft {
  const taken = draft.get();
  draft.change(EMPTY);
  return taken;
}

/** Puts a message that was not sent before what the user has written since. */
export function returnToDraft(draft: Observable<ChatDraft>, { text, photos }: ChatDraft): void {
  const since = draft.get();
  draft.change({
    text: [text, since.text].filter((part) => part.trim()).join("\n\n"),
    photos: [...photos, ...since.photos],
  });
}
