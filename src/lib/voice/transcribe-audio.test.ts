import { afterEach, expect, test, vi } from "vitest";
import { transcribeAudio } from "./transcribe-audio";

const recoverAuth = vi.hoisted(() => vi.fn());
vi.mock("@/lib/session/identity", () => ({ getToken: async () => "token", recoverAuth }));

const recording = new Blob(["sound"], { type: "audio/webm;codecs=opus" });

function respondWith(...responses: readonly Response[]) {
  const left = [...responses];
  const request = vi.fn(async () => left.shift() ?? Response.error());
  vi.stubGlobal("fetch", request);
  return request;
}
afterEach(() => vi.unstubAllGlobals());

test("a 401 is answered by one renewed sign-in and one more try", async () => {
  recoverAuth.mockResolvedValue(true);
  const request = respondWith(new Response("", { status: 401 }), Response.json({ text: " Hello " }));
  expect(await transcribeAudio(recording)).toBe("Hello");
  expect(request).toHaveBeenCalledTimes(2);

  recoverAuth.mockResolvedValue(false);
  respondWith(new Response("", { status: 401 }));
  await expect(transcribeAudio(recording)).rejects.toMatchObject({ status: 401 });
});

test("silence is an empty text, and what cannot be sent is never sent", async () => {
  const request = respondWith(Response.json({}));
  expect(await transcribeAudio(recording)).toBe("");
  expect(await transcribeAudio(new Blob())).toBe("");
  await expect(transcribeAudio(new Blob([new Uint8Array(26 * 1024 * 1024)]))).rejects.toMatchObject({ status: 413 });
  expect(request).toHaveBeenCalledTimes(1);
});

test("the platform's reason reaches the user", async () => {
  respondWith(Response.json({ message: "No recogniser" }, { status: 503 }));
  await expect(transcribeAudio(recording)).rejects.toMatchObject({ message: "No recogniser", status: 503 });
});
