// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { keepPreviewsSignedIn } from "./preview-sign-in";

afterEach(() => vi.unstubAllGlobals());

test("previews are signed in again as soon as the network is back, but only while one is open", () => {
  const send = vi.fn(async () => Response.json({ ok: true }));
  vi.stubGlobal("fetch", send);
  const closePreview = keepPreviewsSignedIn(() => {});
  expect(send).toHaveBeenCalledTimes(1);
  dispatchEvent(new Event("online"));
  expect(send).toHaveBeenCalledTimes(2);
  closePreview();
  dispatchEvent(new Event("online"));
  expect(send).toHaveBeenCalledTimes(2);
});
