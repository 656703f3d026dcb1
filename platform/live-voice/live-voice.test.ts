import { expect, test } from "vitest";
import { Faults } from "../faults/faults";
import type { Platform } from "../platform";
import { SAMPLE_RATE } from "../speech/read-sound";
import { readCallSettings } from "./call-settings";
import { openConnection } from "./connection";
import { responseTo } from "./responses";
import { openLiveVoice } from "./service";
import { type TurnDetection, TurnDetector } from "./turn-detector";

const INSTRUCTIONS = `You are Juno, a helper, talking live; speak in the first person as Juno.
- Person: First message
- Juno: Hello
- Person: Last message`;

const tools = {
  search: () => [{ title: "Tea", content: "Tea is hot. Often." }],
  pictureUrl: "http://pictures/one.svg",
};

test.each([
  ["Who are you", "I am Juno."],
  ["what did i write", "You wrote: Last message"],
  ["search for tea", "I found this: Tea. Tea is hot."],
  ["good morning", "You said: good morning"],
])("responds to “%s”", (heard, text) => {
  expect(responseTo(heard, INSTRUCTIONS, tools).text).toBe(text);
});

test("has no tools in a direct session", () => {
  expect(responseTo("search for tea", INSTRUCTIONS)).toEqual({ text: "You said: search for tea" });
  expect(responseTo("count to fifty", "").text).toMatch(
    /^one, two.*, nineteen, twenty, twenty one.*forty nine, fifty$/,
  );
});

test("an offer of many parts does not hold up the platform", async () => {
  const before = process.cpuUsage();
  const offer = "m=audio 9\na=mid:x\n".repeat(20_000);
  await expect(openConnection(offer, { instructions: "", settings: readCallSettings({}) }, () => {})).rejects.toThrow(
    "The offer has no Opus sound",
  );
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(2000);
});

test("the player's site, which needs no sign-in, takes no endless request", async () => {
  const platform = { address: "http://127.0.0.1:4870", faults: new Faults() } as Platform;
  const service = openLiveVoice(platform, {} as Parameters<typeof openLiveVoice>[1]);
  const respond = service.handlerForHost?.("live-voice.localhost");
  const send = (length: number) => {
    const headers = { "content-type": "application/json", "content-length": String(length) };
    const body = JSON.stringify({ sdp: "", instructions: "" });
    return respond?.(new Request("http://live-voice.localhost/calls/x/session", { method: "POST", headers, body }));
  };
  expect([(await send(32))?.status, (await send(10 ** 9))?.status]).toEqual([404, 413]);
});

const FRAME = SAMPLE_RATE / 50;

/**
 * Feeds alternating silence and sound, in milliseconds, and returns the turns' events, with their lengths in seconds.
 */
function listen(detection: TurnDetection, ...lengths: readonly number[]) {
  const detector = new TurnDetector(detection);
  const events: (string | number)[] = [];
  for (const [index, length] of lengths.entries()) {
    const frame = new Int16Array(FRAME).fill(index % 2 ? 3000 : 0);
    for (let heard = 0; heard < length; heard += 20) {
      const event = detector.add(frame);
      if (event) events.push(event.type === "started" ? "started" : secondsOf(event.speech));
    }
  }
  return { events, rest: secondsOf(detector.takeSpeech()) };
}

function secondsOf(sound: Int16Array): number {
  return Math.round((sound.length / SAMPLE_RATE) * 10) / 10;
}

test("a turn ends after the pause that the settings name, and a click is none", () => {
  const detection = { threshold: 0.6, silenceMs: 650 };
  expect(listen(detection, 2000, 1000, 500, 400, 1000).events).toEqual(["started", 2.9]);
  expect(listen(detection, 500, 80, 1000).events).toEqual([]);
  expect(listen(null, 1000, 1000)).toEqual({ events: [], rest: 2 });
});
