// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { startPlayerCall } from "./player-engine";

const ORIGIN = "http://player.example";

/** This element is not attached to the document, so that iframes in it load nothing. */
const mount = document.createElement("div");

/** Simulates the player's page: `answer` returns the response to each message that the app posts. */
function startCall(answer: (type: string, id: string) => object | undefined) {
  const posted: { type: string; id?: string }[] = [];
  const onState = vi.fn();
  const engine = startPlayerCall({ url: `${ORIGIN}/calls/1`, instructions: "Be kind", mount, onState });
  const frame = mount.querySelector("iframe");
  const source = {
    postMessage(message: { type: string; id?: string }, target: string) {
      if (target !== ORIGIN) return;
      posted.push(message);
      const reply = answer(message.type, message.id ?? "");
      if (reply) dispatchPlayerMessage(reply);
    },
  };
  vi.spyOn(frame as HTMLIFrameElement, "contentWindow", "get").mockReturnValue(source as unknown as Window);
  function dispatchPlayerMessage(data: object, from: { origin?: string; source?: unknown } = {}) {
    dispatchEvent(Object.assign(new Event("message"), { data, origin: ORIGIN, source, ...from }));
  }
  frame?.dispatchEvent(new Event("load"));
  return {
    engine,
    say: dispatchPlayerMessage,
    posted: () => posted.map(({ type, id }) => [type.replace("sonvik:", ""), id]),
    onState,
  };
}

const answerAsPlayer = (type: string, id: string) => {
  if (type === "sonvik:hello") return { type: "sonvik:ready" };
  return id ? { type: "sonvik:result", id, ok: true } : undefined;
};

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  mount.replaceChildren();
});

test("a call starts, ignores strangers and returns what was said, even if the player never says that it has ended", async () => {
  const { engine, say, posted, onState } = startCall(answerAsPlayer);
  await engine.started;
  expect(posted()).toEqual([
    ["hello", undefined],
    ["configure", "c1"],
    ["start", "c2"],
  ]);

  const transcript = { type: "sonvik:transcript", turns: [{ role: "user", text: "hello" }] };
  say(transcript, { origin: "http://bot.example" });
  say(transcript, { source: window });
  expect(onState).not.toHaveBeenCalled();
  say({ type: "sonvik:result", id: "c9", ok: true });
  say(transcript);
  expect(onState).toHaveBeenCalledOnce();

  const ended = engine.end();
  await vi.advanceTimersByTimeAsync(4200);
  expect(await ended).toMatchObject([{ role: "user", text: "hello" }]);
  expect(mount.querySelector("iframe")).toBeNull();
  await expect(engine.setTalking(true)).rejects.toThrow("Sonvik player is not loaded.");
});

test("a player that never gets ready is given up, and takes waiting commands with it", async () => {
  const { engine } = startCall(() => undefined);
  const outcomes = Promise.allSettled([engine.started, engine.setMuted(true)]);
  await vi.advanceTimersByTimeAsync(8000);
  const [started, muted] = await outcomes;
  expect(started).toMatchObject({ reason: { name: "SonvikPlayerUnavailableError" } });
  expect(muted).toMatchObject({ reason: { message: "Sonvik player was closed." } });
  expect(mount.querySelector("iframe")).toBeNull();
});

test("a call that the player ends by itself is reported as dropped, and keeps its words", async () => {
  const { engine, say, onState } = startCall(answerAsPlayer);
  await engine.started;
  say({ type: "sonvik:transcript", turns: [{ role: "user", text: "hello" }] });
  say({ type: "sonvik:ended" });
  const error = "The call dropped. End it to save what was said.";
  expect(onState).toHaveBeenLastCalledWith(expect.objectContaining({ isDropped: true, error }));
  const ended = engine.end();
  await vi.advanceTimersByTimeAsync(1200);
  expect(await ended).toMatchObject([{ text: "hello" }]);
});

test("hanging up does not wait for a player that has stopped answering", async () => {
  const { engine } = startCall((type, id) => (type === "sonvik:stop" ? undefined : answerAsPlayer(type, id)));
  await engine.started;
  const hasEnded = vi.fn();
  void engine.end().then(hasEnded);
  await vi.advanceTimersByTimeAsync(4200);
  expect(hasEnded).toHaveBeenCalledOnce();
});

test.each([
  ["does not answer", () => undefined, "Sonvik did not answer sonvik:start."],
  ["refuses", (id: string) => ({ type: "sonvik:result", id, ok: false }), "Sonvik could not do that."],
])("a start that the player %s fails and leaves no frame", async (_, answerStart, reason) => {
  const { engine } = startCall((type, id) => (type === "sonvik:start" ? answerStart(id) : answerAsPlayer(type, id)));
  const failed = expect(engine.started).rejects.toThrow(reason);
  await vi.advanceTimersByTimeAsync(8000);
  await failed;
  expect(mount.querySelector("iframe")).toBeNull();
});
