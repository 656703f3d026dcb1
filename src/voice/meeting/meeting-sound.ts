import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { requestResult, withStore } from "@/lib/storage/database";

/** The database with the audio of meetings that have no notes yet, so that it survives the page that recorded them. */
const DATABASE = "orvanebot.meetings";
const STORE = "sound";
/** The name of the Web Lock that each recording page holds. */
const LOCK = "orvanebot.meeting";

/** When the meeting and the piece began, and when the sound was stored, in milliseconds since the epoch. */
const keySchema = z.tuple([z.number(), z.number(), z.number()]);
const soundsSchema = z.array(z.instanceof(Blob));

export interface LostMeeting {
  readonly startedAt: number;
  readonly endedAt: number;
  readonly pieces: readonly Blob[];
}

/** The last write. Writes run in order, so that a deletion also covers the sound that was stored before it. */
let writing: Promise<unknown> = Promise.resolve();

function queueWrite(work: (store: IDBObjectStore) => Promise<unknown>): void {
  writing = writing
    .then(() => withStore(DATABASE, STORE, "readwrite", work))
    .catch(ignored("the page has the sound in memory"));
}

export function storeMeetingSound(startedAt: number, pieceAt: number, sound: Blob): void {
  const key = [startedAt, pieceAt, Date.now()];
  if (sound.size > 0) queueWrite((store) => requestResult(store.put(sound, key)));
}

export function deleteMeetingSound(startedAt: number): void {
  queueWrite((store) => requestResult(store.delete(IDBKeyRange.bound([startedAt], [startedAt, []]))));
}

/** Tells other pages that this one is recording, by holding a lock. Returns the function that releases it. */
export function acquireMeetingLock(): () => void {
  let release = () => {};
  const held = new Promise<void>((resolve) => {
    release = resolve;
  });
  void navigator.locks?.request(LOCK, { mode: "shared" }, () => held);
  return release;
}

/**
 * Calls `recover` for each meeting whose page closed before its notes were requested. Does nothing while any page
 * records.
 */
export async function recoverMeetings(recover: (lost: LostMeeting) => Promise<void>): Promise<void> {
  await navigator.locks?.request(LOCK, { ifAvailable: true }, async (lock) => {
    for (const lost of lock ? await readMeetings() : []) await recover(lost);
  });
}

async function readMeetings(): Promise<readonly LostMeeting[]> {
  const [keys, values] = await withStore(DATABASE, STORE, "readonly", (store) =>
    Promise.all([requestResult(store.getAllKeys()), requestResult(store.getAll())]),
  );
  const sounds = soundsSchema.parse(values);
  const parts = z
    .array(keySchema)
    .parse(keys)
    .map(([startedAt, pieceAt, at], index) => ({ startedAt, pieceAt, at, sound: sounds[index] ?? new Blob() }));
  return [...new Set(parts.map(({ startedAt }) => startedAt))].map((startedAt) => {
    const ofMeeting = parts.filter((part) => part.startedAt === startedAt);
    const pieces = [...new Set(ofMeeting.map(({ pieceAt }) => pieceAt))].map((pieceAt) => {
      const recorded = ofMeeting.filter((part) => part.pieceAt === pieceAt).map(({ sound }) => sound);
      return new Blob(recorded, { type: recorded[0]?.type });
    });
    return { startedAt, endedAt: ofMeeting.at(-1)?.at ?? startedAt, pieces };
  });
}
