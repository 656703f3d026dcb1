import { afterEach, expect, test, vi } from "vitest";
import { fetchMessageVideo } from "./fetch-message-video";

afterEach(() => vi.unstubAllGlobals());

const MEGABYTE = new Uint8Array(1024 * 1024);

test.each([
  ["is read whole", "video/mp4; codecs=x", 25, {}, { size: 25 * 1024 * 1024, type: "video/mp4" }],
  ["is rejected once it grows too large", "video/mp4", 26, {}, "Preview is limited to 25 MB."],
  ["is rejected by its length", "video/mp4", 1, { "content-length": "30000000" }, "Preview is limited to 25 MB."],
  ["of another kind is rejected", "video/x-matroska", 1, {}, expect.stringContaining("can't be played here")],
])("a video %s", async (_, type, megabytes, headers, outcome) => {
  let left = megabytes;
  const body = new ReadableStream({
    pull(stream) {
      if (left-- > 0) stream.enqueue(MEGABYTE);
      else stream.close();
    },
  });
  vi.stubGlobal("fetch", async () => new Response(body, { headers: { "content-type": type, ...headers } }));
  const { signal } = new AbortController();
  const loading = fetchMessageVideo("a.mp4", { threadId: "t", messageId: "m" }, signal);
  const result = await loading.then(
    ({ size, type }) => ({ size, type }),
    ({ message }: Error) => message,
  );
  expect(result).toEqual(outcome);
});
