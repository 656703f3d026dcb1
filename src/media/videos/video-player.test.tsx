// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { button, renderPage } from "@/ui/test-page";
import { VideoPlayer } from "./video-player";

vi.mock("@/ui/use-near-viewport", () => ({ useNearViewport: () => true }));
afterEach(() => vi.unstubAllGlobals());

test("an uploaded video that cannot be played can still be saved", async () => {
  vi.stubGlobal("fetch", async () => new Response(null, { status: 404 }));
  const file = { path: "/workspace/uploads/film.mkv", name: "film.mkv" };
  await renderPage(<VideoPlayer src="/film.mkv" file={file} message={{ threadId: "t", messageId: "m" }} />);
  await vi.waitFor(() => expect(button("Save a copy of film.mkv")).toBeDefined());
});
