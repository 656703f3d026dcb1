import { timeOrderedId } from "@shared/code-remote/time-ordered-id";
import { z } from "zod";
import { keepInput, readKeptInput } from "@/lib/drafts/kept-input";
import { persistUnsentPictures, readUnsentPictures } from "@/lib/drafts/unsent-pictures";
import { Observable } from "@/lib/observable/observable";
import { isShallowEqual } from "@/lib/records/structural-sharing";
import { type IdePhoto, photoFromDataUrl } from "./photo-to-jpeg";

export const MAX_PHOTOS = 4;
export const TOO_MANY_PHOTOS = `Send up to ${MAX_PHOTOS} photos at a time`;
const PHOTO_DATABASE = "orvanebot.code-photos";

export interface ChatDraft {
  readonly text: string;
  readonly photos: readonly IdePhoto[];
}

const EMPTY: ChatDraft = { text: "", photos: [] };

/** Drafts outlive the screen of their chat and a reload: a message that could not be sent returns to its draft. */
const drafts = new Map<string, Observable<ChatDraft>>();

const keptSchema = z.object({ text: z.string(), attemptId: z.string().optional() });

export function chatDraft(agentId: string): Observable<ChatDraft> {
  const known = drafts.get(agentId);
  if (known) return known;
  const id = `code message ${agentId}`;
  const { text, attemptId } = readKeptInput(id, keptSchema) ?? { text: "" };
  const draft = new Observable<ChatDraft>({ ...EMPTY, text });
  drafts.set(agentId, draft);
  const restored =
    attemptId === undefined ? undefined : { ...draft.get(), attemptId, occurrences: Number.POSITIVE_INFINITY };
  if (restored) unanswered.set(draft, restored);
  let persisted: readonly IdePhoto[] = [];
  draft.subscribe(() => {
    const messages = onTheWay.get(draft) ?? [];
    const all = [...messages, draft.get()];
    const last = messages[0] ?? unanswered.get(draft);
    const text = joinTexts(all);
    const photos = all.flatMap((message) => message.photos);
    const isSame = last?.text === text && isShallowEqual(last.photos, photos);
    keepInput(id, text || photos.length > 0 ? { text, ...(isSame && { attemptId: last.attemptId }) } : undefined);
    if (isShallowEqual(persisted, photos)) return;
    persisted = photos;
    void persistUnsentPictures(PHOTO_DATABASE, agentId, photos);
  });
  void readUnsentPictures(PHOTO_DATABASE, agentId).then((pictures) => {
    if (pictures.length === 0) return;
    const photos = pictures.map(photoFromDataUrl);
    if (restored && unanswered.get(draft) === restored) unanswered.set(draft, { ...restored, photos });
    draft.change({ photos: [...photos, ...draft.get().photos] });
  });
  return draft;
}

/** A message that is being sent. */
export interface TakenDraft extends ChatDraft {
  readonly attemptId: string;
  /** How often the transcript contained this text before the first attempt; infinite if that is not known. */
  readonly occurrences: number;
}

/** The messages that are being sent, by draft. */
const onTheWay = new WeakMap<Observable<ChatDraft>, readonly TakenDraft[]>();

/**
 * The last message of each draft that could not be sent, unless the computer rejected it. The computer may have
 * received it, so a retry must use the same attempt id.
 */
const unanswered = new WeakMap<Observable<ChatDraft>, TakenDraft>();

/**
 * Empties the draft and returns its content, with the id of the last attempt if that failed with the same content. Call
 * `endSending` or `returnToDraft` afterwards: until then, a reload restores the message.
 */
export function takeDraft(draft: Observable<ChatDraft>, countInTranscript: (text: string) => number): TakenDraft {
  const { text, photos } = draft.get();
  const last = unanswered.get(draft);
  const isSame = last?.text === text && isShallowEqual(last.photos, photos);
  const message = isSame ? last : { text, photos, attemptId: timeOrderedId(), occurrences: countInTranscript(text) };
  onTheWay.set(draft, [...(onTheWay.get(draft) ?? []), message]);
  unanswered.delete(draft); // after this attempt, the same text may be a new message
  draft.change(EMPTY);
  return message;
}

/** Call when the computer has received the message. */
export function endSending(draft: Observable<ChatDraft>, message: TakenDraft): void {
  onTheWay.set(draft, onTheWay.get(draft)?.filter((other) => other !== message) ?? []);
  draft.change({});
}

/**
 * Returns a message to the draft, in front of the text that the user has typed since. Call it if sending failed, even
 * if the message may have arrived.
 */
export function returnToDraft(draft: Observable<ChatDraft>, message: TakenDraft, isRefused: boolean): void {
  endSending(draft, message);
  if (isRefused) unanswered.delete(draft);
  else unanswered.set(draft, message);
  const since = draft.get();
  draft.change({
    text: joinTexts([message, since]),
    photos: [...message.photos, ...since.photos],
  });
}

/**
 * Removes the last message from the draft if the transcript shows that the computer has received it, although the
 * response was lost. Returns whether it did.
 */
export function removeReceived(draft: Observable<ChatDraft>, countInTranscript: (text: string) => number): boolean {
  const message = unanswered.get(draft);
  if (!message?.text.trim() || countInTranscript(message.text) <= message.occurrences) return false;
  unanswered.delete(draft);
  const { text, photos } = draft.get();
  // The user may have typed more text after the message.
  if (text !== message.text && !text.startsWith(`${message.text}${SEPARATOR}`)) return false;
  draft.change({
    text: text.slice(message.text.length + SEPARATOR.length),
    photos: photos.filter((photo) => !message.photos.includes(photo)),
  });
  return true;
}

const SEPARATOR = "\n\n";

function joinTexts(parts: readonly { readonly text: string }[]): string {
  return parts
    .map(({ text }) => text)
    .filter((text) => text.trim())
    .join(SEPARATOR);
}
