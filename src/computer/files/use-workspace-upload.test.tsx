// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { installFakeBackend, shownError } from "@/store/fake-backend";
import { button, click, renderPage } from "@/ui/test-page";
import { useWorkspaceUpload } from "./use-workspace-upload";

let identity: object | undefined;

vi.mock("@/lib/session/identity", async (load) => ({ ...(await load<object>()), currentIdentity: () => identity }));

const LIST = "GET /api/bots/b/workspace?";
const UPLOAD = "POST /api/bots/b/workspace/upload";

beforeEach(() => {
  identity = {};
});
afterEach(() => vi.unstubAllGlobals());

type Upload = ReturnType<typeof useWorkspaceUpload>["upload"];

const onDone = vi.fn();

function DropZone({ onUpload }: { readonly onUpload: (upload: Upload) => void }) {
  const { upload, question } = useWorkspaceUpload({ botId: "b", threadId: "t", dir: "/workspace", onDone });
  onUpload(upload);
  return question;
}

async function renderDropZone() {
  const backend = installFakeBackend();
  let upload: Upload | undefined;
  const page = await renderPage(
    <DropZone
      onUpload={(current) => {
        upload = current;
      }}
    />,
  );
  const drop = (...names: readonly string[]) =>
    act(async () => void upload?.(names.map((name) => new File(["new"], name))));
  const respondWithListing = async () =>
    act(async () => (await backend.take(LIST)).respond({ status: "running", entries: [{ name: "a" }, { name: "b" }] }));
  return { ...backend, ...page, drop, respondWithListing };
}

/** Whether the page asks for confirmation before it closes. */
const asksBeforeClosing = () => !window.dispatchEvent(new Event("beforeunload", { cancelable: true }));

test("files that were dropped before the user left are uploaded, and those that cannot replace others are reported", async () => {
  const { drop, respondWithListing, unmount, take } = await renderDropZone();
  await drop("a", "new");
  await unmount();
  await respondWithListing();
  const { route, respond } = await take(UPLOAD);
  expect(route).toContain("name=new");
  expect(asksBeforeClosing()).toBe(true);
  identity = undefined;
  expect(asksBeforeClosing(), "the reload after a sign-out").toBe(false);
  identity = {};
  respond({ path: "/workspace/new" });
  await vi.waitFor(() =>
    expect(shownError()).toBe("Uploaded 1, couldn't upload a: The folder has a file with this name"),
  );
  expect(asksBeforeClosing()).toBe(false);
});

test("two drops that would replace files are confirmed one after the other", async () => {
  const { drop, respondWithListing, take, requests } = await renderDropZone();
  await drop("a");
  await drop("b");
  await respondWithListing();
  await respondWithListing();
  expect(document.body.textContent).toContain("Replace a?");
  await click(button("Replace"));
  expect((await take(UPLOAD)).route).toContain("name=a");
  expect(document.body.textContent).toContain("Replace b?");
  await click(button("Cancel"));
  expect(requests).toEqual([]);
});

test("of two dropped files with the same name, the second replaces the first only if the user confirms it", async () => {
  const { drop, respondWithListing, take, requests } = await renderDropZone();
  await drop("new", "new");
  await respondWithListing();
  expect(document.body.textContent).toContain("Replace new?");
  await click(button("Cancel"));
  await act(async () => (await take(UPLOAD)).respond({ path: "/workspace/new" }));
  await vi.waitFor(() => expect(onDone).toHaveBeenLastCalledWith("Uploaded new"));
  expect(requests).toEqual([]);
});

test("a file name from macOS is normalised, or replaces the file whose name looks the same", async () => {
  const { drop, take } = await renderDropZone();
  const [typed, decomposed] = ["Übersicht.txt", "Übersicht.txt".normalize("NFD")];
  const respondWith = async (...names: readonly string[]) => {
    const entries = names.map((name) => ({ name }));
    await act(async () => (await take(LIST)).respond({ status: "running", entries }));
  };
  await drop(decomposed);
  await respondWith();
  expect(new URLSearchParams((await take(UPLOAD)).route.split("?")[1]).get("name")).toBe(typed);
  for (const stored of [typed, decomposed]) {
    await drop(decomposed);
    await respondWith(stored);
    await click(button("Replace"));
    expect(new URLSearchParams((await take(UPLOAD)).route.split("?")[1]).get("name")).toBe(stored);
  }
});

test("without the folder's listing, nothing is uploaded, because it could replace files", async () => {
  const { drop, take, requests } = await renderDropZone();
  await drop("a");
  await act(async () => (await take(LIST)).respond({ error: "The computer did not respond" }, 500));
  await vi.waitFor(() => expect(shownError()).toBe("Couldn't upload a: The computer did not respond"));
  expect(requests).toEqual([]);

  await drop("a");
  await act(async () => (await take(LIST)).respond({ error: "There is no such folder" }, 404));
  await take(UPLOAD); // creates the folder
});
