// @vitest-environment happy-dom
import { act } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { storedAttachmentUrl } from "./avatar-fields";
import { BotAvatar } from "./bot-avatar";

let root: Root;
beforeEach(() => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
  root = createRoot(document.body);
});
afterEach(async () => {
  await act(async () => root.unmount());
  vi.unstubAllGlobals();
});

let imageCount = 0;

async function renderAvatar(avatarCrop: string, response: Response) {
  vi.stubGlobal("fetch", async () => response);
  const bot = { name: "Scout", color: "orange", avatarCrop, avatarUrl: `/api/attachments/a-${++imageCount}.png` };
  await act(async () => root.render(<BotAvatar bot={bot} />));
  return document.querySelector("img");
}

const image = () => new Response(new Blob(["x"], { type: "image/png" }), { headers: { "content-type": "image/png" } });

test("shows an uploaded image in its crop shape, and the mascot if the image fails to load", async () => {
  const shown = await renderAvatar("rounded", image());
  expect(shown?.style.borderRadius).toBe("22%");
  expect(shown?.alt).toBe("Scout avatar");
  await act(async () => void shown?.dispatchEvent(new Event("error")));
  expect(document.querySelector("svg")?.getAttribute("aria-label")).toBe("Scout");
});

test.each([
  ["a bot that prefers its mascot", "mascot", image],
  ["a missing image", "circle", () => Response.json({ error: "missing" }, { status: 404 })],
  ["an HTML response instead of an image", "circle", () => new Response("<html>")],
])("%s shows the mascot", async (_, crop, response) => {
  expect(await renderAvatar(crop, response())).toBeNull();
  expect(document.querySelector("svg")?.getAttribute("aria-label")).toBe("Scout");
});

test.each([
  ["C:\\Users\\me\\uploads\\a1b2-c3.png", "/api/attachments/a1b2-c3.png"],
  ["/tmp/photo.jpeg", null],
  ["/tmp/my photo.png", null],
  ["/tmp/", null],
])("the upload %s has the avatar URL %s", (path, url) => {
  expect(storedAttachmentUrl(path)).toBe(url);
});
