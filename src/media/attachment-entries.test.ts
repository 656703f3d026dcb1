import { expect, test } from "vitest";
import { attachmentEntries } from "./attachment-entries";

const MESSAGE = { threadId: "t", messageId: "m" };
const UPLOADS = "/workspace/uploads";
const PICTURE = `${UPLOADS}/0b9d1f9e-4c1a-4e0e-9a3b-2f1c5d6e7f80.png`;

const file = (path: string, fields = {}) => ({ path, name: "a", ...fields });

test.each([
  ["a recording from the user", file(`${UPLOADS}/a.MP3`), "audio"],
  ["a voice message", file(`${UPLOADS}/voice-message-1.webm`), "audio"],
  ["a recording that was kept because it could not be transcribed", file(`${UPLOADS}/dictation-mf3k2.webm`), "audio"],
  ["a recorded screen", file(`${UPLOADS}/dictation and meeting.webm`), "uploaded-video"],
  ["a recording of the bot", file("a.mp3", { linked: true }), "file"],
  ["an uploaded video", file(`${UPLOADS}/a.mkv`), "uploaded-video"],
  ["a video that the text links to", file("out/a.mov", { linked: true }), "video"],
  ["a video among the uploads that the text links to", file(`${UPLOADS}/a.mp4`, { linked: true }), "video"],
  ["a video on the user's own computer", file("/home/ann/a.mov"), "file"],
  ["a linked video on the user's own computer", file("C:\\films\\a.mov", { linked: true }), "file"],
  ["a document", file(`${UPLOADS}/a.pdf`), "file"],
])("%s", (_, attached, kind) => {
  expect(attachmentEntries([], [attached], MESSAGE).map((entry) => entry.kind)).toEqual([kind]);
});

test("a file attached twice is shown once, as an image if it is one", () => {
  const entries = attachmentEntries([file(PICTURE), file(`file://${PICTURE}`)], [file(PICTURE), file("b.md")], MESSAGE);
  expect(entries.map(({ kind }) => kind)).toEqual(["image", "file"]);
  const links = ["my%20film.mov", "my film.mov#end"].map((path) => file(path, { linked: true }));
  expect(attachmentEntries([], links, MESSAGE)).toHaveLength(1);
  const attached = [file(`${UPLOADS}/Song #1.mp3`), file(`${UPLOADS}/Song #2.mp3`)];
  expect(attachmentEntries([], attached, MESSAGE).map(({ kind }) => kind)).toEqual(["audio", "audio"]);
});

test("a bot's image is fetched from its computer, not from uploads with the same name", () => {
  const [picture] = attachmentEntries([file("/workspace/out/chart.png")], [], MESSAGE);
  const src = "/api/threads/t/messages/m/file?path=%2Fworkspace%2Fout%2Fchart.png";
  expect(picture).toMatchObject({ kind: "image", image: { src, saveName: "a.png" } });
});
