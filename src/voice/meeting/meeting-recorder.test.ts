import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { waitForDatabase } from "@/lib/storage/wait-for-database";
import type { RecorderOptions } from "@/lib/voice/recorder";

/** The options with which each recorder of this page was started. */
const recorders: RecorderOptions[] = [];

vi.mock("@/lib/voice/recorder", () => ({
  startRecording: async (options: RecorderOptions) => {
    recorders.push(options);
    return { stop: async () => new Blob(["whole"]), cancel() {} };
  },
}));
vi.mock("@/lib/voice/transcribe-audio", () => ({ transcribeAudio: (recording: Blob) => recording.text() }));

/** Loads the recorder as a new page does, and returns the requests for notes that reach its thread. */
async function openPage() {
  vi.resetModules();
  const page = await import("./meeting-recorder");
  const requests: string[] = [];
  page.registerMeetingOutlet({ onDone: (request) => requests.push(request), onError: () => {} });
  return { ...page, requests };
}

test("a meeting whose page closed is written up once, and not while a page still records it", async () => {
  const held = new Set<unknown>();
  const request = async (_: string, { ifAvailable }: LockOptions, work: (lock: unknown) => Promise<unknown>) => {
    if (ifAvailable) return work(held.size > 0 ? null : {});
    held.add(work);
    await work({});
    held.delete(work);
  };
  vi.stubGlobal("navigator", { locks: { request } });
  for (const name of ["addEventListener", "removeEventListener"]) vi.stubGlobal(name, () => {});

  const first = await openPage();
  await first.startMeetingRecording();
  for (const words of ["open the ", "house"]) {
    recorders[0]?.onSound?.(new Blob([words]));
    await waitForDatabase();
  }
  const second = await openPage();
  await waitForDatabase(50);
  expect(second.requests).toEqual([]);

  held.clear(); // the first page closes
  const third = await openPage();
  await vi.waitFor(() => expect(third.requests).toEqual([expect.stringContaining("\nopen the house\n")]));
  await waitForDatabase(50);
  const fourth = await openPage();
  await waitForDatabase(50);
  expect(fourth.requests).toEqual([]);

  await fourth.startMeetingRecording();
  recorders.at(-1)?.onSound?.(new Blob(["part"]));
  await fourth.stopMeeting();
  expect(fourth.requests).toEqual([expect.stringContaining("\nwhole\n")]);
  await waitForDatabase(50);
  const fifth = await openPage();
  await waitForDatabase(50);
  expect(fifth.requests).toEqual([]);
});
