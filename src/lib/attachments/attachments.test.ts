import { afterEach, expect, test, vi } from "vitest";
import { imageAttachmentName, uploadImageAttachment } from "./image-attachment";
import { noteAttachment, noteText } from "./note";

afterEach(() => vi.unstubAllGlobals());

const PICTURE = new File(["x"], "plan.v1.jpeg", { type: "image/png" });

test("a note tells the bot what it is about", () => {
  const note = noteAttachment({ source: "the reply", quote: " one\r\n\ntwo ", comment: " Why? " });
  expect(noteText(note)).toBe("💬 On the reply:\n> one\n> \n> two\nWhy?");
  expect(noteText({ ...note, quote: undefined, imagePath: "a.png", comment: "" })).toBe(
    "💬 On a region of the reply (snapshot attached):",
  );
});

test.each([
  ["is sent again when the server was busy", [503, 200], 2, "/workspace/uploads/a.png"],
  ["is not sent again when it was refused", [400, 200], 1, "refused"],
  ["fails with the reason when it is refused twice", [503, 503], 2, "refused"],
])("a picture %s", async (_, statuses, requests, outcome) => {
  const answers = [...statuses];
  const request = vi.fn(async () => {
    const status = answers.shift();
    const body =
      status === 200 ? { path: "/workspace/uploads/a.png", mime: "image/png", bytes: 1 } : { error: "refused" };
    return Response.json(body, { status });
  });
  vi.stubGlobal("fetch", request);
  const upload = uploadImageAttachment(PICTURE).then(
    (image) => image?.path,
    (failure: Error) => failure.message,
  );
  expect(await upload).toBe(outcome);
  expect(request).toHaveBeenCalledTimes(requests);
});

test("a picture is named after its file and saved type", () => {
  expect(imageAttachmentName("C:\\a\\plan.v1.jpeg", "x.png", "image/png")).toBe("plan.v1.png");
  expect(imageAttachmentName("", "x.jpg", "image/jpeg")).toBe("pasted image.jpg");
  expect(() => imageAttachmentName("a.png", "x.jpg", "image/png")).toThrow("upload returned invalid image metadata");
});
