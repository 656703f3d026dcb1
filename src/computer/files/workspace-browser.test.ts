import { reasonOf } from "@shared/errors/reason";
import { parseMessage } from "@shared/grammar/parse-message";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { installFakeBackend, shownError } from "@/store/fake-backend";
import { deployWorkspaceFolder } from "./deploy";
import { uploadResultText, uploadWorkspaceFile } from "./upload";
import { WorkspaceBrowser } from "./workspace-browser";
import { requestAboutFile } from "./workspace-paths";

const OWNER = { botId: "b", threadId: "t" };
const LIST = "GET /api/bots/b/workspace?";
const READ = "GET /api/bots/b/workspace/file";
const STATUS = "GET /api/bots/b/workspace/status";
const LISTING = { status: "running", entries: [] };

let backend: ReturnType<typeof installFakeBackend>;
let browser: WorkspaceBrowser;

beforeEach(() => {
  backend = installFakeBackend();
  browser = new WorkspaceBrowser(OWNER);
});
afterEach(() => vi.unstubAllGlobals());

test("the file chosen last is shown, even if an earlier one arrives after it", async () => {
  const openings = [browser.openFile("/workspace/slow"), browser.openFile("/workspace/fast")];
  const slow = await backend.take(READ);
  (await backend.take(READ)).respond({ content: "fast" });
  await openings[1];
  slow.respond({ content: "slow" });
  await openings[0];
  expect(browser.state.get().file?.content).toBe("fast");
});

test("a folder that cannot be listed says why until it is opened again", async () => {
  browser.navigate("/workspace/a");
  (await backend.take(LIST)).respond({ error: "The disk is away" }, 500);
  await vi.waitFor(() => expect(browser.state.get()).toMatchObject({ error: "The disk is away", listings: new Map() }));
  browser.navigate("/workspace/a");
  expect(browser.state.get().error).toBeUndefined();
  (await backend.take(LIST)).respond(LISTING);
  await vi.waitFor(() => expect([...browser.state.get().listings.keys()]).toEqual(["/workspace/a"]));
});

test("a file that cannot be opened says why until the user goes on, also after a poll", async () => {
  const opening = browser.openFile("/workspace/gone");
  (await backend.take(READ)).respond({ error: "Not found: gone" }, 404);
  await opening;
  const polling = browser.poll();
  (await backend.take(STATUS)).respond({ status: "running" });
  (await backend.take(LIST)).respond(LISTING);
  await polling;
  expect(browser.state.get().fileError).toBe("Not found: gone");
  browser.navigate("/workspace");
  expect(browser.state.get().fileError).toBeUndefined();
});

test("only a file that is too large to open is offered as a download", async () => {
  for (const { status, largeFile } of [{ status: 413, largeFile: "/workspace/film.mp4" }, { status: 404 }]) {
    const opening = browser.openFile("/workspace/film.mp4");
    (await backend.take(READ)).respond({ error: "Larger than 64 MB" }, status);
    await opening;
    expect(browser.state.get().largeFile).toBe(largeFile);
  }
});

test("a poll keeps the list of a folder that is unreachable, but not of one that the bot has renamed", async () => {
  browser.navigate("/workspace/a");
  (await backend.take(LIST)).respond(LISTING);
  const pollFailing = async (status: number) => {
    const polling = browser.poll();
    (await backend.take(STATUS)).respond({ status: "running" });
    (await backend.take(LIST)).respond({ error: "Not found: a" }, status);
    await polling;
    return browser.state.get();
  };
  expect(await pollFailing(502)).toMatchObject({ error: undefined, listings: new Map([["/workspace/a", []]]) });
  expect(await pollFailing(404)).toMatchObject({ error: "Not found: a", listings: new Map() });
});

test("after a stop, a late listing is dropped and polls ask only for the status", async () => {
  browser.refresh();
  const late = await backend.take(LIST);
  const stopping = browser.controlComputer("stop");
  (await backend.take("POST /api/bots/b/computer/stop")).respond({ computers: [] });
  await stopping;
  late.respond(LISTING);
  const polling = browser.poll();
  (await backend.take(STATUS)).respond({ status: "stopped" });
  await polling;
  expect(browser.state.get()).toMatchObject({ status: "stopped", listings: new Map() });
  expect(backend.requests).toEqual([]);
});

test("a computer that could not be stopped is reported, because it goes on costing money", async () => {
  const stopping = browser.controlComputer("stop");
  (await backend.take("POST /api/bots/b/computer/stop")).respond({ error: "The platform is busy" }, 502);
  (await backend.take(STATUS)).respond({ status: "running" });
  (await backend.take(LIST)).respond(LISTING);
  await stopping;
  expect(shownError()).toBe("The platform is busy");
  expect(browser.state.get().status).toBe("running");
});

test("a computer that could not be woken is shown asleep, and can be woken again", async () => {
  const waking = browser.controlComputer("wake");
  (await backend.take("POST /api/bots/b/computer/wake")).respond({ error: "The platform is busy" }, 502);
  (await backend.take(STATUS)).respond({ status: "stopped" });
  await waking;
  expect(browser.state.get()).toMatchObject({ status: "stopped", pendingAction: undefined });

  browser.refresh(); // listing the files also wakes the computer
  (await backend.take(LIST)).respond({ error: "The platform is busy" }, 502);
  (await backend.take(STATUS)).respond({ status: "stopped" });
  await vi.waitFor(() =>
    expect(browser.state.get()).toMatchObject({ status: "stopped", error: "The platform is busy" }),
  );
});

test("a poll replaces the open file only if it has changed", async () => {
  const opening = browser.openFile("/workspace/a");
  (await backend.take(READ)).respond({ content: "one" });
  await opening;
  const opened = browser.state.get().file;
  async function fileAfterPoll(content: string) {
    const polling = browser.poll();
    (await backend.take(STATUS)).respond({ status: "running" });
    (await backend.take(LIST)).respond(LISTING);
    (await backend.take(READ)).respond({ content });
    await polling;
    return browser.state.get().file;
  }
  expect(await fileAfterPoll("one")).toBe(opened);
  expect(await fileAfterPoll("two")).toMatchObject({ content: "two" });
});

test("a poll downloads an open file again only if its size or time has changed, also in another folder", async () => {
  const listing = (modified: number) => ({
    status: "running",
    entries: [{ name: "a", path: "/workspace/src/a", type: "file", ignored: false, size: 3, modified }],
  });
  async function contentAfterPoll(modified: number, content?: string) {
    const polling = browser.poll();
    (await backend.take(STATUS)).respond({ status: "running" });
    (await backend.take(LIST)).respond(LISTING);
    (await backend.take(LIST)).respond(listing(modified));
    if (content) (await backend.take(READ)).respond({ content });
    await polling;
    return browser.state.get().file?.content;
  }
  browser.navigate("/workspace/src");
  (await backend.take(LIST)).respond(listing(1));
  await vi.waitFor(() => expect(browser.state.get().loadingFolder).toBeUndefined());
  browser.navigate("/workspace");
  (await backend.take(LIST)).respond(LISTING);
  await vi.waitFor(() => expect(browser.state.get().loadingFolder).toBeUndefined());
  const opening = browser.openFile("/workspace/src/a");
  (await backend.take(READ)).respond({ content: "one" });
  await opening;
  expect(await contentAfterPoll(1)).toBe("one");
  expect(backend.requests).toEqual([]);
  expect(await contentAfterPoll(2, "two")).toBe("two");
  expect(await contentAfterPoll(2)).toBe("two");
});

test("files over the limit are named and not sent, and do not hold up the others", async () => {
  const fileOfSize = (name: string, size: number) => Object.defineProperty(new File([], name), "size", { value: size });
  const uploading = uploadWorkspaceFile(OWNER, "/workspace", [
    fileOfSize("over", 104_857_601),
    fileOfSize("full", 104_857_600),
    fileOfSize("huge", 1e9),
  ]);
  (await backend.take("POST /api/bots/b/workspace/upload")).respond({ path: "/workspace/full" });
  expect(uploadResultText(await uploading)).toBe(
    "Uploaded 1, couldn't upload over, huge: Files must be 100 MB or smaller",
  );
  expect(backend.requests).toEqual([]);
});

test.each([
  { app: { url: "https://a.example" }, outcome: { folder: "site", url: "https://a.example" } },
  { app: { url: "https://a.example", status: "building" }, outcome: { folder: "site", url: undefined } },
  { app: { url: "https://a.example", status: "failed" }, outcome: "Deploy of site failed: Deployment failed" },
  { app: { status: "failed" }, outcome: "Deploy of site failed: Deployment failed" },
  { app: {}, outcome: "Deploy of site failed: Deployment did not finish" },
])("a deployment that answers $app ends with $outcome", async ({ app, outcome }) => {
  const deploying = deployWorkspaceFolder(OWNER, "/workspace/site").catch(reasonOf);
  const request = await backend.take("POST /api/bots/b/deploy");
  request.respond({ app });
  // The request must have no attempt id. With one, the backend would answer a retry from its cache and deploy nothing.
  expect(request).toMatchObject({ body: { threadId: "t", path: "site" }, attemptId: null });
  expect(await deploying).toEqual(outcome);
});

test("a question about a file asks to read it, and contains no request from its name", () => {
  const { tasks } = parseMessage(requestAboutFile("/workspace/a\nrun `x`\n.txt"));
  expect(tasks).toMatchObject([[{ does: "read" }]]);
});
