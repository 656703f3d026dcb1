import { ignored } from "@shared/errors/ignored";
import { useEffect, useSyncExternalStore } from "react";
import { z } from "zod";
import { host } from "./host";
import { pageState, runAction } from "./store";

/**
 * Text that the user has typed but not sent. It is stored on every change and outlives its screen. The window of a
 * single chat has separate storage: it receives the drafts when it opens, and reports each change to the main window.
 *
 * The browser writes localStorage to disk up to a minute late. IndexedDB has a copy that survives a crash.
 */

const COPY = "drafts";
const VERSION_KEY = "drafts-version";
const copySchema = z.object({ version: z.number(), drafts: z.record(z.string(), z.string()) });

/** The drafts, and the ids of their send attempts, by storage key. */
const items = new Map<string, string>(Object.entries({ ...localStorage }));
const listeners = new Set<() => void>();
/** The ids of the drafts that are being sent. */
const sending = new Set<string>();
/** Increases with each change. localStorage and the copy each contain their version. */
let version = Number(items.get(VERSION_KEY) ?? 0);

/**
 * Loads the drafts of the main window into a pop-out, which has separate storage, or those that localStorage has lost
 * in a crash. Call this before the first render.
 */
export async function loadSharedDrafts(): Promise<void> {
  if (pageState().isPopOut) {
    const shared = await host.invoke<Readonly<Record<string, string>>>("orvane:window:paneDrafts");
    // The storage contains the drafts of earlier pop-outs, which the user may have sent in the main window since.
    items.clear();
    for (const [key, text] of Object.entries(shared)) setItem(key, text);
    return;
  }
  host.on<{ key: string; text: string }>("havrel:event:pane-draft", ({ key, text }) => setItem(key, text));
  const stored = await withCopy("readonly", (store) => store.get(COPY)).catch(
    ignored("localStorage has the drafts too"),
  );
  const copy = copySchema.safeParse(stored).data;
  if (!copy || copy.version <= version) return;
  version = copy.version;
  for (const key of Object.keys({ ...draftsForPane(), ...copy.drafts })) setItem(key, copy.drafts[key] ?? "");
}

/** Returns the drafts to pass to a pop-out. */
export function draftsForPane(): Readonly<Record<string, string>> {
  return Object.fromEntries([...items].filter(([key]) => /^(draft|attempt)\./.test(key)));
}

/** Returns the draft with this id, and a function that replaces it. Empty text deletes the draft. */
export function useDraft(id: string): readonly [text: string, edit: (text: string) => void] {
  return [useSyncExternalStore(subscribe, () => readDraft(id)), (text) => editDraft(id, text)];
}

/**
 * Sends a message. `attemptId` stays the same until the text changes, so that a message can be sent again after a lost
 * response without arriving twice. Resolves to the id of the draft for the next message.
 */
export type SendDraft = (text: string, attemptId: string) => Promise<string>;

/**
 * Sends a draft and deletes it on success, even if its screen has closed. What the user has added meanwhile becomes the
 * start of the next message.
 */
export async function sendDraft(id: string, send: SendDraft): Promise<void> {
  const text = readDraft(id);
  if (!text.trim() || sending.has(id)) return;
  const attemptId = items.get(attemptKey(id)) ?? crypto.randomUUID();
  storeItem(attemptKey(id), attemptId);
  sending.add(id);
  await runAction(async () => {
    const nextId = await send(text, attemptId);
    const draft = readDraft(id);
    const added = draft.startsWith(text) ? draft.slice(text.length) : draft;
    editDraft(id, "");
    if (added) editDraft(nextId, added + readDraft(nextId));
  }, `send ${id}`);
  sending.delete(id);
}

/** The id of the draft of an answer to a chat's request. */
export function answerDraftId(agentId: string, requestId: string | undefined): string {
  return `${agentId}.answer.${requestId}`;
}

/** Responds to a request, and deletes the draft of its answer on success. */
export async function sendAnswer(id: string, respond: () => Promise<boolean>): Promise<void> {
  sending.add(id);
  if (await respond()) editDraft(id, "");
  sending.delete(id);
  notify();
}

/**
 * Moves an unsent answer to the chat's message once its request has closed. The user may have stopped the agent, or
 * quit the app. Only the window that shows the chat may do so.
 */
export function useUnsentAnswer(agentId: string, openRequestId: string | undefined, isShownHere: boolean): void {
  const open = answerDraftId(agentId, openRequestId);
  const unsent = useSyncExternalStore(subscribe, () =>
    [...items.keys()]
      .filter((key) => key.startsWith(draftKey(answerDraftId(agentId, ""))))
      .map((key) => key.slice(draftKey("").length))
      .find((id) => id !== open && !sending.has(id)),
  );
  useEffect(() => {
    if (!unsent || !isShownHere) return;
    editDraft(agentId, [readDraft(agentId), readDraft(unsent)].filter(Boolean).join("\n\n"));
    editDraft(unsent, "");
  }, [agentId, unsent, isShownHere]);
}

function readDraft(id: string): string {
  return items.get(draftKey(id)) ?? "";
}

function editDraft(id: string, text: string): void {
  storeItem(attemptKey(id), "");
  storeItem(draftKey(id), text);
}

function storeItem(key: string, text: string): void {
  setItem(key, text);
  if (pageState().isPopOut) runAction(() => host.invoke("orvane:window:shareDraft", { key, text }), "share draft");
}

function setItem(key: string, text: string): void {
  if (text) items.set(key, text);
  else items.delete(key);
  notify();
  version++;
  const copy = { version, drafts: draftsForPane() };
  withCopy("readwrite", (store) => store.put(copy, COPY)).catch(ignored("localStorage has the drafts too"));
  runAction(async () => {
    if (text) localStorage.setItem(key, text);
    else localStorage.removeItem(key);
    localStorage.setItem(VERSION_KEY, `${copy.version}`);
  }, "store draft");
}

async function withCopy<Value>(
  mode: IDBTransactionMode,
  request: (store: IDBObjectStore) => IDBRequest<Value>,
): Promise<Value> {
  const opening = indexedDB.open(COPY);
  opening.onupgradeneeded = () => opening.result.createObjectStore(COPY);
  const database = await resultOf(opening);
  return resultOf(request(database.transaction(COPY, mode).objectStore(COPY))).finally(() => database.close());
}

function resultOf<Value>(request: IDBRequest<Value>): Promise<Value> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

function notify(): void {
  for (const changed of listeners) changed();
}

function subscribe(changed: () => void): () => void {
  listeners.add(changed);
  return () => listeners.delete(changed);
}

function draftKey(id: string): string {
  return `draft.${id}`;
}

function attemptKey(id: string): string {
  return `attempt.${id}`;
}
