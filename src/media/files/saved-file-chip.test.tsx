// @vitest-environment happy-dom
import { act } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { saveFile } from "@/lib/files/save-file";
import { shownNotices } from "@/lib/notices/notices";
import { SavedFileChip } from "./saved-file-chip";

vi.mock("@/lib/files/save-file", () => ({ saveFile: vi.fn() }));

let root: Root;
let answer: (response: Response) => void;
const request = vi.fn(() => new Promise<Response>((resolve) => (answer = resolve)));

beforeEach(async () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
  vi.clearAllMocks();
  vi.stubGlobal("fetch", request);
  root = createRoot(document.body);
  await showChip("out/con.csv");
});
afterEach(async () => {
  await act(async () => root.unmount());
  vi.unstubAllGlobals();
});

const showChip = (path: string) => {
  const file = { path, name: "con.csv", linked: true };
  return act(async () => root.render(<SavedFileChip file={file} message={{ threadId: "t", messageId: "m" }} />));
};
const clickChip = () => act(async () => document.querySelector("button")?.click());
const receiveResponse = (response: Response) => act(async () => answer(response));

test("a double click downloads once, and an error is shown until the retry", async () => {
  await clickChip();
  await clickChip();
  await receiveResponse(Response.json({ error: "The computer is asleep" }, { status: 404 }));
  expect(request).toHaveBeenCalledOnce();
  expect(document.querySelector("[role=alert]")?.textContent).toBe("The computer is asleep");
  expect(document.querySelector("button")?.getAttribute("aria-label")).toBe("Retry saving con.csv");
  await clickChip();
  await receiveResponse(new Response("1,2", { headers: { "content-type": "text/csv" } }));
  expect(saveFile).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ size: 3 }), "_con.csv");
  expect(document.querySelector("[role=status]")?.textContent).toBe("Downloaded");
});

test("a download goes on when its message unmounts, and a notice shows how it ended", async () => {
  await clickChip();
  await act(async () => root.render(null));
  await receiveResponse(new Response("1,2"));
  expect(saveFile).toHaveBeenCalledOnce();
  expect(shownNotices.get().notices).toMatchObject([{ title: "con.csv", text: "Downloaded" }]);
});

test("a file on this computer is shown in its folder, and one that is not there is looked for on the bot's computer", async () => {
  const showInFolder = vi.fn(async (path: string) => path === "/home/ada/con.csv");
  vi.stubGlobal("vyr", { showInFolder });
  await showChip("/home/ada/con.csv");
  await clickChip();
  expect(showInFolder).toHaveBeenCalledExactlyOnceWith("/home/ada/con.csv");
  expect(request).not.toHaveBeenCalled();
  await showChip("/home/user/con.csv");
  await clickChip();
  expect(request).toHaveBeenCalledOnce();
  await receiveResponse(new Response("1,2"));
});

test("a file that the bot reads on the user's own computer does not show as unavailable", async () => {
  const file = { path: "/home/ada/beach.heic", name: "beach.heic" };
  await act(async () => root.render(<SavedFileChip file={file} message={{ threadId: "t", messageId: "m" }} />));
  expect(document.body.textContent).toBe("beach.heic");
});
