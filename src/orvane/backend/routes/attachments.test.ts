import { setTimeout } from "node:timers/promises";
import { IDBFactory, IDBKeyRange } from "fake-indexeddb";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { attachmentTag } from "@/lib/attachments/request-text";
import type { ChatMessage } from "@/lib/records/message";
import { dispatchLocalRoute } from "../router/router";
import { createBotRecord } from "../runtime/bots/bot-record";
import { findBot, setBots } from "../runtime/bots/registry";
import { addRoom, removeRoom } from "../runtime/group-chats/group-chat-list";
import { createRoom } from "../runtime/group-chats/group-chat-records";
import { saveBotPrefs } from "../runtime/preferences/bot-preferences";
import type { LiveThread } from "../runtime/threads/live-threads";
import { uploadMessageAttachments } from "../runtime/turns/send/attachments";
import { persistImageAttachment } from "../runtime/uploads/persisted-images";
import { uploadCache } from "../runtime/uploads/upload-cache";
import { registerAttachmentRoutes } from "./attachments";
import { registerMessageFileRoutes } from "./message-files";

const filesOn = (disk: ReadonlyMap<string, string>) => {
  const open = async (path: string): Promise<Response> => {
    const text = disk.get(path);
    if (text === undefined) throw new Error(`Not found: ${path}`);
    return new Response(text, { headers: { "content-type": "text/csv" } });
  };
  return { open, readBlob: async (path: string): Promise<Blob> => (await open(path)).blob() };
};
/** The files on the fake computer of thread "t", by path. `otherDisk` has those of another bot's thread. */
const disk = new Map<string, string>();
const otherDisk = new Map<string, string>();
vi.mock("../runtime/bots/load-bots", () => ({ ensureBotsLoaded: async () => {} }));
vi.mock("../runtime/threads/live-threads", () => ({
  liveRecordFor: (_bot: unknown, threadId: string) => ({
    handle: { filesWithoutWaking: filesOn(threadId === "other" ? otherDisk : disk) },
  }),
}));
vi.mock("../runtime/turns/live-stream", () => ({ retryLiveStreamNow: () => {} }));
vi.mock("../runtime/turns/computer/wake-computer", () => ({
  wakeThreadComputer: async () => "ready",
  readComputerStatus: async () => "stopped",
}));

registerAttachmentRoutes();
registerMessageFileRoutes();

const SENT = '<attached-file path="/workspace/uploads/report.csv" name="report.csv" />';

beforeEach(() => {
  for (const level of ["info", "warn"] as const) vi.spyOn(console, level).mockReturnValue();
  vi.stubGlobal("indexedDB", new IDBFactory());
  vi.stubGlobal("IDBKeyRange", IDBKeyRange);
  uploadCache.clear();
  disk.clear();
  const bot = { ...createBotRecord({ project_id: "b", name: "Ada" }), sessions: [{ session_id: "t" }] };
  const rows: ChatMessage[] = [
    { id: "mine", role: "user", kind: "text", text: SENT, at: 1 },
    { id: "its", role: "bot", kind: "text", text: "[report](report.csv)", at: 2 },
  ];
  bot.messages.set("t", rows);
  setBots([bot]);
});

async function callRoute(method: string, path: string, body?: BodyInit, type = "text/plain"): Promise<Response> {
  const request = new Request(`http://app${path}`, { method, body, headers: { "content-type": type } });
  const response = await dispatchLocalRoute(request);
  if (!response) throw new Error(`no route for ${path}`);
  return response;
}

const upload = async (name: string, text: string) => (await callRoute("POST", `/api/files?name=${name}`, text)).json();
const fileOf = (messageId: string, path: string) =>
  callRoute("POST", `/api/threads/t/messages/${messageId}/file`, JSON.stringify({ path }));

test.each(["/api/attachments/report.csv?", "/api/threads/t/messages/its/file?path=report.csv&"])(
  "%swake=0 leaves a stopped computer alone",
  async (url) => {
    disk.set("/workspace/uploads/report.csv", "1,2");
    expect((await callRoute("GET", `${url}wake=0`)).status).toBe(404);
    expect(await (await callRoute("GET", url)).text()).toBe("1,2");
  },
);

test("image uploads are validated by type and size", async () => {
  const taken = await callRoute("POST", "/api/attachments", "x", "image/JPEG; charset=x");
  expect(await taken.json()).toMatchObject({
    path: expect.stringMatching(/^\/workspace\/uploads\/[\da-f-]{36}\.jpg$/),
  });
  const refused = [
    await callRoute("POST", "/api/attachments", "x", "image/svg+xml"),
    await callRoute("POST", "/api/attachments", "", "image/png"),
    await callRoute("POST", "/api/attachments", new Uint8Array(10 * 1024 * 1024 + 1), "image/png"),
  ];
  expect(refused.map(({ status }) => status)).toEqual([415, 400, 413]);
});

test("an upload never replaces an earlier one with its name, even one already sent, and is shown under its own name", async () => {
  const uploads = [];
  for (const name of ["report.csv", ".env", ".env", ".env"]) uploads.push(await upload(name, "x"));
  expect(uploads.map(({ name }) => name)).toEqual(["report.csv", ".env", ".env", ".env"]);
  const paths = uploads.map(({ path }) => path);
  expect(paths[0]).toMatch(/\/report-\w+\.csv$/);
  expect(paths[1]).toMatch(/\/\.env$/);
  expect(new Set(paths)).toHaveProperty("size", 4);
});

test("an upload does not replace a sent file of the same name whose message is too old to be loaded", async () => {
  const upToComputer = { mkdir: async () => {}, upload: async () => [] };
  const live = { threadId: "t", handle: { files: upToComputer } } as unknown as LiveThread;
  const { path } = await upload("sales.csv", "May");
  await uploadMessageAttachments(live, attachmentTag("file", path, "sales.csv"));
  await setTimeout(50); // the stored copy is deleted in the background
  uploadCache.clear();
  expect(await upload("sales.csv", "June")).toMatchObject({
    name: "sales.csv",
    path: expect.stringMatching(/\/sales-\w+\.csv$/),
  });
});

test("an upload is served from the cache, falling back to the computer it was copied to", async () => {
  const { path } = await upload("a.csv", "here");
  const getAttachment = (name: string) => callRoute("GET", `/api/attachments/${name}`);
  expect(await (await getAttachment(path.split("/").at(-1))).text()).toBe("here");
  disk.set("/workspace/uploads/report.csv", "there");
  expect(await (await getAttachment("report.csv")).text()).toBe("there");
  expect(uploadCache.get("report.csv")?.uploaded).toEqual(new Set(["t"]));
  expect((await getAttachment("unknown.csv")).status).toBe(404);
});

test("a message gets the attachment of its own thread, not one of the same name from another thread", async () => {
  uploadCache.set("report.csv", {
    name: "report.csv",
    mime: "text/csv",
    bytes: new TextEncoder().encode("another"),
    at: Date.now(),
    uploaded: new Set(["other"]),
  });
  disk.set("/workspace/uploads/report.csv", "own");
  expect(await (await callRoute("GET", "/api/attachments/report.csv?thread=t")).text()).toBe("own");
});

test("a persisted image survives a reload", async () => {
  const { path } = await (await callRoute("POST", "/api/attachments", "face", "image/png")).json();
  const name = path.split("/").at(-1);
  expect(await persistImageAttachment(name)).toBe(true);
  uploadCache.clear();
  const response = await callRoute("GET", `/api/attachments/${name}`);
  expect([response.headers.get("content-type"), await response.text()]).toEqual(["image/png", "face"]);
});

test("a bot's link resolves to the file on its computer, a user's to the uploaded file", async () => {
  uploadCache.set("report.csv", {
    name: "report.csv",
    mime: "text/csv",
    bytes: new TextEncoder().encode("sent"),
    at: Date.now(),
    uploaded: new Set(["t"]),
  });
  disk.set("/workspace/uploads/report.csv", "sent");
  disk.set("/workspace/report.csv", "written");
  expect(await (await fileOf("its", "report.csv")).text()).toBe("written");
  expect(await (await fileOf("mine", "/workspace/uploads/report.csv")).text()).toBe("sent");
  disk.clear();
  expect(await (await fileOf("its", "report.csv")).text()).toBe("sent");
  expect((await fileOf("its", "data/report.csv")).status).toBe(404);
});

test("a sent file is not mistaken for one with its name from another thread", async () => {
  const bytes = new TextEncoder().encode("theirs");
  const file = { name: "report.csv", mime: "text/csv", bytes, at: Date.now(), uploaded: new Set(["other"]) };
  uploadCache.set("report.csv", file);
  disk.set("/workspace/uploads/report.csv", "sent");
  expect(await (await fileOf("mine", "/workspace/uploads/report.csv")).text()).toBe("sent");
});

test.each([
  ["my%20notes.md#plan", "/workspace/my notes.md"],
  ["a?.txt", "/workspace/a?.txt"],
  ["50%25.txt", "/workspace/50%25.txt"],
  [".orvane/memory/a.md", "/workspace/.zendrel/memory/a.md"],
  ["/tmp/a.txt", "/tmp/a.txt"],
])("%s resolves to %s", async (address, path) => {
  disk.set(path, "found");
  expect(await (await fileOf("its", address)).text()).toBe("found");
});

test("in a group chat, a link to a file that only another bot has opens the file to which that bot has linked", async () => {
  const other = { ...createBotRecord({ project_id: "o", name: "Bo" }), sessions: [{ session_id: "other" }] };
  other.messages.set("other", [{ id: "made", role: "bot", kind: "text", text: "[report](report.csv)", at: 1 }]);
  const ada = findBot("b");
  if (!ada) throw new Error("no bot");
  setBots([ada, other]);
  const room = createRoom({ name: "Lab", memberIds: ["b", "o"] });
  addRoom({ ...room, threads: room.threads.map((thread) => ({ ...thread, seats: { b: "t", o: "other" } })) });
  onTestFinished(() => removeRoom(room.id));
  otherDisk.set("/workspace/report.csv", "Bo's").set("/workspace/private.csv", "never linked");

  expect(await (await fileOf("its", "report.csv")).text()).toBe("Bo's");
  expect((await fileOf("its", "private.csv")).status).toBe(404);

  // Bo links to its copy of a third bot's file, and Ada repeats that link.
  const copyOfBo = "/workspace/received/7/plan.md";
  const edited: ChatMessage = { id: "edited", role: "bot", kind: "text", text: `[plan](${copyOfBo})`, at: 1 };
  other.messages.set("other", [...(other.messages.get("other") ?? []), edited]);
  otherDisk.set(copyOfBo, "edited by Bo");
  expect(await (await fileOf("its", copyOfBo)).text()).toBe("edited by Bo");

  const copy = "/workspace/received/1/report.csv";
  const request: ChatMessage = { id: "q", role: "user", kind: "text", text: attachmentTag("file", copy, "r"), at: 2 };
  ada.messages.set("t", [request, ...(ada.messages.get("t") ?? [])]);
  disk.set(copy, "Bo's, edited by Ada");
  expect(await (await fileOf("its", "report.csv")).text()).toBe("Bo's, edited by Ada");
  disk.set("/workspace/report.csv", "Ada's");
  expect(await (await fileOf("its", "report.csv")).text()).toBe("Ada's");
});

test("a missing file responds with 404 and the reason", async () => {
  const response = await fileOf("its", "gone.pdf");
  expect([response.status, await response.json()]).toEqual([404, { error: "Not found: /workspace/gone.pdf" }]);
});

test("a file that is not found because its thread works on the user's computer responds with that computer's name", async () => {
  saveBotPrefs("b", { threadExecution: { t: { target: "computer", deviceId: "d", deviceName: "Ada's laptop" } } });
  const { error } = await (await fileOf("its", "/home/ada/report.pdf")).json();
  expect(error).toBe("This thread works on Ada's laptop. Look for the file there.");
});
