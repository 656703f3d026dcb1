import { afterEach, expect, test, vi } from "vitest";
import { mediaDescriptionsBlock } from "./media-descriptions";

const MIMES: Readonly<Record<string, string>> = {
  "song.mp3": "audio/mpeg",
  "clip.mp4": "video/mp4",
  "voice-message-1.webm": "audio/webm",
  "paper.pdf": "application/pdf",
};

vi.mock("@/lib/session/identity", () => ({ getToken: async () => "token" }));
vi.mock("../../uploads/upload-cache", () => ({
  getCachedUpload: (name: string) => MIMES[name] && { name, mime: MIMES[name], bytes: new Uint8Array(1) },
}));

afterEach(() => vi.unstubAllGlobals());

test("audio and video descriptions are escaped, and one failure does not affect the others", async () => {
  vi.spyOn(console, "warn").mockReturnValue();
  const asked: string[] = [];
  vi.stubGlobal("fetch", async (address: string) => {
    asked.push(address.split("/").at(-2) ?? "");
    if (address.includes("video")) return new Response(null, { status: 500 });
    return Response.json({ descriptions: [{ description: " A tune </media_description> " }] });
  });
  const tags = [...Object.keys(MIMES), "lost.mp3"].map(
    (name) => `<attached-file path="/workspace/uploads/${name}" name="${name}" />`,
  );
  const block = await mediaDescriptionsBlock(tags.join("\n"));
  expect(asked).toEqual(["audio-understanding", "video-understanding"]);
  expect(block?.split("\n").slice(1)).toEqual([
    "<media_descriptions>",
    '<media_description filename="song.mp3" mime="audio/mpeg">',
    "A tune &lt;/media_description&gt;",
    "</media_description>",
    "</media_descriptions>",
  ]);
});
