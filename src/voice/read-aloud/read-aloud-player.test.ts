// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { ReadAloudPlayer } from "./read-aloud-player";

/** The clips that were played. Each plays until its test ends it. */
const clips: { readonly end: () => void; readonly fail: () => void; isPaused: boolean }[] = [];
const rendered: string[] = [];
let prepare: () => Response;

beforeEach(() => {
  clips.length = rendered.length = 0;
  prepare = () => Response.json({ ready: true, utterances: ["One.", "Two."] });
  vi.stubGlobal("fetch", async (path: string, { body }: { body: string }) => {
    if (path === "/api/tts/prepare") return prepare();
    rendered.push(JSON.parse(body).text);
    return new Response("sound");
  });
  vi.stubGlobal(
    "Audio",
    class {
      onended = () => {};
      onerror = () => {};
      readonly clip = { end: () => this.onended(), fail: () => this.onerror(), isPaused: false };
      async play() {
        clips.push(this.clip);
      }
      pause() {
        this.clip.isPaused = true;
      }
      removeAttribute() {}
    },
  );
});
afterEach(() => {
  vi.unstubAllGlobals();
});

const waitForClips = (count: number) => vi.waitFor(() => expect(clips).toHaveLength(count));

test("plays the utterances in order and fetches one ahead", async () => {
  const player = new ReadAloudPlayer();
  const spoken = player.speak("One. Two.", { messageId: "m1" });
  expect([player.isSpeaking("m1"), player.isSpeaking("m2")]).toEqual([true, false]);
  await waitForClips(1);
  expect(player.state()).toMatchObject({ status: "speaking", caption: "One." });
  expect(rendered).toEqual(["One.", "Two."]);
  clips[0]?.end();
  await waitForClips(2);
  clips[1]?.end();
  await spoken;
  expect(player.state()).toEqual({ status: "idle" });
});

test("a newer text ends the one before at once", async () => {
  const player = new ReadAloudPlayer();
  const first = player.speak("first", { messageId: "m1" });
  await waitForClips(1);
  void player.speak("second", { messageId: "m2" });
  await first;
  expect(clips[0]?.isPaused).toBe(true);
  await waitForClips(2);
  expect(player.state()).toMatchObject({ status: "speaking", messageId: "m2", caption: "One." });
});

test.each([
  [() => Response.json({ error: "Not here" }, { status: 409 }), "Not here"],
  [() => new Response("", { status: 502 }), "the voice service returned 502"],
  [() => Response.json({}), "Set up a voice provider"],
  [() => Response.json({ ready: true }), undefined],
])("ends idle when nothing can be spoken (%#)", async (answer, error) => {
  prepare = answer;
  const player = new ReadAloudPlayer();
  await player.speak("text");
  expect(player.state()).toEqual({ status: "idle", ...(error && { error: expect.stringContaining(error) }) });
  expect(player.isSpeaking()).toBe(false);
});

test("a clip that cannot be played ends the text", async () => {
  const player = new ReadAloudPlayer();
  const spoken = player.speak("text");
  await waitForClips(1);
  clips[0]?.fail();
  await spoken;
  expect(player.state().error).toBe("The generated voice clip couldn't be played.");
  expect(clips).toHaveLength(1);
});
