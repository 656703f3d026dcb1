import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { shownNotices } from "@/lib/notices/notices";
import type { ExecutionTarget } from "@/lib/records/computer";
import type { StreamFrame } from "@/lib/records/stream-frame";
import { subscribeToFrames } from "../../events/page-events";
import { notifySessionsLoaded } from "../bots/bot-events";
import { type BotRecord, createBotRecord } from "../bots/bot-record";
import { setBots } from "../bots/registry";
import { deleteThreadSession } from "../bots/thread-sessions";
import { type FakePlatform, startFakePlatform } from "../fake-platform";
import { saveBotPrefs } from "../preferences/bot-preferences";
import { threadExecutionTarget } from "../preferences/thread-preferences";
import { ensureAskPolicy, setComputerAskPolicy } from "./ask-policy";
import { type FakeComputer, startFakeComputer } from "./fake-computer";
import { checkComputerLiveness, isComputerOnline } from "./liveness";
import { localComputerBridge } from "./local-computer";
import { pairThisComputer } from "./pairing";
import { answerComputerAsk, installPermissionListener } from "./permission-asks";
import { checkComputerBeforeSend } from "./pre-send-check";
import { endRunsOfRemovedThreads } from "./runs";
import { shareExecutionTargets } from "./session-execution";
import { shareFolder } from "./share-folder";

vi.mock("@/lib/session/identity", () => ({
  getToken: async () => "token",
  currentIdentity: () => ({ userId: "ann" }),
  identityRestored: async () => {},
}));

const HERE = { target: "computer", deviceId: "desk", deviceName: "Desk", workingDirectory: "/srv/app" } as const;

let bot: BotRecord;
let computer: FakeComputer;
let platform: FakePlatform;
let number = 0;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"] });
  for (const level of ["info", "warn"] as const) vi.spyOn(console, level).mockReturnValue();
  number += 1;
  bot = createBotRecord({ project_id: `b${number}`, name: "Ada" });
  bot.sessions = [{ session_id: "t", status: "running" }];
  bot.agent = { name: "general", description: "", prompt: "", model: null };
  setBots([bot]);
  computer = startFakeComputer();
  const connector = `/connectors/projects/b${number}/connectors/my-computer`;
  platform = startFakePlatform({
    "GET /tunnel/connections/desk": { isLive: true },
    "GET /tunnel/permissions/desk": [],
    "POST /tunnel/permissions/desk": {},
    [`GET ${connector}/config`]: 404,
    [`POST /connectors/projects/b${number}/connectors`]: {},
    [`GET ${connector}/policies`]: { policies: [{ match: "fs.delete", action: "require_approval" }], effective: [] },
    [`PUT ${connector}/policies`]: {},
    [`GET /projects/b${number}/detail`]: {
      config: { agents: [{ name: "general", scope: { connectors: ["notion"] } }] },
    },
    [`PUT /projects/b${number}/agents/general/scope`]: {},
    [`PATCH /projects/b${number}/sessions/t`]: {},
  });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const writeRequests = () => platform.requests.filter((request) => !request.startsWith("GET"));

async function checkTarget(target: ExecutionTarget = HERE) {
  if (target.target === "cloud") throw new Error("Nothing to check");
  const result = checkComputerBeforeSend(bot, "t", target).then(
    (state) => (state ? "here" : "elsewhere"),
    (error) => `${error.logText ?? "failed"}: ${error.message}`,
  );
  await vi.advanceTimersByTimeAsync(12_000);
  return result;
}

test.each([
  { state: undefined, online: 404, result: "offline: Desk is offline (asleep" },
  { state: undefined, online: 500, result: "elsewhere" },
  { state: { paired: false }, result: "not-paired: " },
  { state: { paired: false, deviceId: null }, result: "elsewhere" }, // the thread's computer is another one
  { state: { paired: false, deviceId: null }, online: 500, result: "elsewhere" },
  { state: { paired: false, deviceId: null }, online: 404, result: "not-paired: " },
  // still connected with the account of another user
  { state: { userId: "ben", deviceIdsOfOthers: { ann: "desk" } }, result: "not-paired: " },
  { state: { userId: "ann" }, result: "here" },
  {
    target: { deviceId: "", deviceName: "" },
    state: undefined,
    result: "other-computer: This thread works on That computer",
  },
  { target: { workingDirectory: "" }, result: "no-folder: This thread is set to This PC but has no folder" },
  { target: { workingDirectory: "gone" }, result: "folder-missing: The folder gone" },
  { target: { workingDirectory: "/other" }, result: "no-folder: /other isn't shared" },
  { state: { connection: "offline" }, result: "offline: Desk is offline (offline)" },
  { state: { halted: true }, result: "here" },
])("a message for $target on a computer in the state $state: $result", async ({ target, result, ...given }) => {
  const { state, online } = { state: {}, online: { isLive: true }, ...given };
  if (state) Object.assign(computer.state, state);
  else vi.stubGlobal("vyr", undefined);
  const deviceId = `desk${online === 404 || online === 500 ? online : ""}`; // a unique id, because the online state is cached by id
  platform.responses[`GET /tunnel/connections/${deviceId}`] = online;
  expect(await checkTarget({ ...HERE, deviceId, ...target })).toContain(result);
  if (state?.halted) expect(computer.calls).toContainEqual(["resume"]);
});

test("a folder is prepared once, for the bot's agent, and the worker learns the thread's folders", async () => {
  saveBotPrefs(bot.project.project_id, {
    threadExecution: { t: HERE, cloud: { target: "cloud" }, other: { ...HERE, deviceId: "x" } },
  });
  computer.folders.add("/data");
  const target = { ...HERE, additionalFolders: ["/data"] };
  expect(await checkTarget(target)).toBe("here");
  const id = bot.project.project_id;
  expect(writeRequests()).toEqual([
    'POST /tunnel/permissions/desk {"capability":"filesystem","scope":{"paths":["/srv/app"]}}',
    'POST /tunnel/permissions/desk {"capability":"shell","scope":{"workingDir":"/srv/app"}}',
    expect.stringContaining('"tunnel_ids":["desk"]'),
    `PUT /projects/${id}/agents/general/scope {"connectors":["notion","my-computer"]}`,
    expect.stringContaining(
      '{"policies":[{"match":"fs.delete","action":"require_approval"},{"match":"*","action":"always_run"}]}',
    ),
    'POST /tunnel/permissions/desk {"capability":"filesystem","scope":{"paths":["/data"]}}',
    'POST /tunnel/permissions/desk {"capability":"shell","scope":{"workingDir":"/data"}}',
    expect.stringContaining('"tunnel_ids":["desk"]'),
    `PUT /projects/${id}/agents/general/scope {"connectors":["notion","my-computer"]}`,
  ]);
  expect(computer.calls).toContainEqual(["reconnect"]);
  expect(computer.calls).toContainEqual(["setThreadFolders", { t: ["/srv/app"] }]);
  const before = writeRequests().length;
  expect(await checkTarget(target)).toBe("here");
  expect(writeRequests()).toHaveLength(before);
});

test("a folder that was granted under another spelling counts on Windows only", async () => {
  const scope = { paths: ["c:/Work/"], workingDir: "C:\\WORK" };
  const granted = ["filesystem", "shell"].map((capability) => ({ capability, status: "active", scope }));
  platform.responses["GET /tunnel/permissions/desk"] = granted;
  const { ensureFolderPermissions } = await import("./folder-permissions");
  expect(await ensureFolderPermissions("desk", "C:\\work", "win32")).toBe(false);
  expect(await ensureFolderPermissions("desk", "C:\\work", "linux")).toBe(true);
  const expired = granted.map((permission) => ({ ...permission, expiresAt: new Date(0).toISOString() }));
  platform.responses["GET /tunnel/permissions/desk"] = expired;
  expect(await ensureFolderPermissions("desk", "C:\\work", "win32")).toBe(true);
});

test.each([
  { state: { paired: true }, result: "paired as desk" },
  { state: { paired: true, connection: "rejected" }, result: "paired as new" },
  { state: { paired: true }, tunnel: 404, result: "paired as new" },
  { state: { paired: true }, tunnel: 500, result: "paired as desk" },
  {
    state: { paired: false, deviceId: null },
    response: { tunnelId: "new" },
    result: "Orvane did not return a credential for this computer",
  },
])(
  "connecting in the state $state when the platform answers $tunnel: $result",
  async ({ state, tunnel, response, result }) => {
    Object.assign(computer.state, state);
    if (tunnel) platform.responses["GET /tunnel/connections/desk"] = tunnel;
    platform.responses["POST /tunnel/connections"] = response ?? { tunnelId: "new", setupToken: "secret" };
    const paired = await pairThisComputer().then(
      () => `paired as ${computer.calls.find(([member]) => member === "pair") ? "new" : "desk"}`,
      ({ message }) => message,
    );
    expect(paired).toBe(result);
  },
);

test("a user's own pairing is restored after another account has used this computer", async () => {
  Object.assign(computer.state, { userId: "ben", deviceId: "bens", deviceIdsOfOthers: { ann: "desk" } });
  expect(await checkTarget()).toContain("not-paired");
  expect(await pairThisComputer()).toMatchObject({ paired: true, deviceId: "desk" });
  expect(computer.calls).toEqual([["pair", { userId: "ann" }]]);
});

test("a pairing that an earlier version has stored gets its owner, once the platform has confirmed them", async () => {
  const bridge = localComputerBridge();
  if (!bridge) throw new Error("There is no bridge");
  platform.responses["GET /tunnel/connections/desk"] = 404; // the pairing belongs to another account
  await checkComputerLiveness(bridge);
  expect(computer.calls).toEqual([]);
  platform.responses["GET /tunnel/connections/desk"] = { isLive: true };
  for (let time = 0; time < 2; time += 1) await checkComputerLiveness(bridge);
  expect(computer.calls).toEqual([["pair", { userId: "ann" }]]);
});

test("the worker reconnects when the platform has missed it twice, at most every 20 seconds", async () => {
  const bridge = localComputerBridge();
  if (!bridge) throw new Error("There is no bridge");
  const checkTimes = async (times: number) => {
    for (let time = 0; time < times; time += 1) await checkComputerLiveness(bridge);
    return computer.calls.filter(([member]) => member === "reconnect").length;
  };
  platform.responses["GET /tunnel/connections/desk"] = { isLive: false };
  expect(await checkTimes(1)).toBe(0);
  platform.responses["GET /tunnel/connections/desk"] = 500;
  expect(await checkTimes(2)).toBe(0);
  platform.responses["GET /tunnel/connections/desk"] = { status: "offline" };
  expect(await checkTimes(4)).toBe(1);
  vi.setSystemTime(Date.now() + 21_000);
  expect(await checkTimes(1)).toBe(2);

  platform.responses["GET /tunnel/connections/laptop"] = 404;
  expect(await isComputerOnline("laptop")).toBe(false);
  platform.responses["GET /tunnel/connections/laptop"] = { status: "online" };
  expect(await isComputerOnline("laptop")).toBe(false); // the cached result
  vi.setSystemTime(Date.now() + 16_000);
  expect(await isComputerOnline("laptop")).toBe(true);
});

test("the choice to be asked keeps all other policies, and no other device undoes it", async () => {
  const policies = `/connectors/projects/${bot.project.project_id}/connectors/my-computer/policies`;
  const own = { match: "*", action: "always_run" };
  const ask = { match: "*", action: "require_approval" };
  const other = { match: "click*", action: "require_approval" };
  platform.responses[`GET ${policies}`] = { policies: [own, other, own] };
  await setComputerAskPolicy(bot, true);
  await setComputerAskPolicy(bot, false);
  platform.responses[`GET ${policies}`] = { policies: [own, other] };
  await setComputerAskPolicy(bot, false);
  platform.responses[`GET ${policies}`] = { policies: [other, ask] };
  await ensureAskPolicy(bot);
  expect(writeRequests()).toEqual([
    `PUT ${policies} ${JSON.stringify({ policies: [other, ask] })}`,
    `PUT ${policies} ${JSON.stringify({ policies: [other, own] })}`,
  ]);

  saveBotPrefs(bot.project.project_id, { computerAutoRun: false });
  vi.setSystemTime(Date.now() + 61_000);
  platform.responses[`GET ${policies}`] = 500;
  await ensureAskPolicy(bot);
  platform.responses[`GET ${policies}`] = { policies: [own] };
  await ensureAskPolicy(bot); // the user sends the message again
  expect(writeRequests().at(-1)).toBe(`PUT ${policies} ${JSON.stringify({ policies: [ask] })}`);
});

test.each([
  {
    place: "a thread moved to the cloud on the web",
    remote: { target: "cloud", source: "web" },
    at: 2,
    target: "cloud",
  },
  { place: "an older place", remote: { target: "cloud", source: "web" }, at: 0, target: "computer", isWritten: true },
  {
    place: "a place that no client writes",
    remote: { target: "cloud", source: "?" },
    at: 2,
    target: "computer",
    isWritten: true,
  },
  { place: "a newer place from a desktop", remote: { target: "cloud", source: "zoravar" }, at: 2, target: "computer" },
  {
    place: "the same place",
    remote: { target: "computer", tunnelId: " desk", source: "zoravar" },
    at: 0,
    target: "computer",
  },
])("$place is shared with the user's other devices: $target", async ({ remote, at, target, isWritten = false }) => {
  const stop = shareExecutionTargets();
  saveBotPrefs(bot.project.project_id, { threadExecution: { t: { ...HERE, setAt: 1000 } } });
  const execution = { ...remote, setAt: new Date(at * 1000).toISOString() };
  bot.sessions = [{ session_id: "t", metadata: { execution } }];
  notifySessionsLoaded(bot);
  await vi.advanceTimersByTimeAsync(0);
  stop();
  expect(threadExecutionTarget(bot, "t").target).toBe(target);
  const written = writeRequests().filter((request) => request.startsWith("PATCH"));
  expect(written).toHaveLength(isWritten ? 1 : 0);
  if (isWritten) expect(written[0]).toContain('"tunnelId":"desk","computerName":"Desk"');
});

test("deleting a thread ends what it runs on this computer, also if it works in the cloud now", async () => {
  const stop = endRunsOfRemovedThreads();
  platform.responses[`DELETE /projects/${bot.project.project_id}/sessions/t`] = {};
  await deleteThreadSession(bot, "t");
  stop();
  expect(computer.calls).toEqual([["threadGone", "t"]]);
});

test("a bot's request is put to the user, and only what they allowed is approved", async () => {
  saveBotPrefs(bot.project.project_id, { threadExecution: { t: HERE } });
  const frames: StreamFrame[] = [];
  const stop = subscribeToFrames(({ frame }) => frames.push(frame));
  const openQuestions = () => frames.flatMap((frame) => (frame.kind === "computer-ask" ? frame.ask : []));
  const requestPermission = async (requestId: string, capability: string, requestedScope: object) => {
    for (const path of ["approve", "deny"]) {
      platform.responses[`POST /tunnel/permission-requests/${requestId}/${path}`] = {};
    }
    computer.emit("onPermissionRequest", { requestId, sessionId: "t", capability, requestedScope });
    computer.emit("onPermissionRequest", { requestId, sessionId: "t", capability, requestedScope });
    await vi.advanceTimersByTimeAsync(0);
  };
  vi.stubGlobal("document", { hasFocus: () => false });
  installPermissionListener();
  await requestPermission("r1", "filesystem", { paths: ["/data", 3] });
  expect(openQuestions()).toMatchObject([
    { id: "r1", botName: "Ada", targets: ["/data"], commands: [], wasWindowActive: false },
  ]);
  expect(answerComputerAsk("r1", "allow")).toBe(true);
  expect(answerComputerAsk("r1", "deny")).toBe(false);
  await vi.advanceTimersByTimeAsync(10);
  expect(writeRequests().at(-1)).toBe('POST /tunnel/permission-requests/r1/approve {"scope":{"paths":["/data"]}}');
  expect(threadExecutionTarget(bot, "t")).toMatchObject({ additionalFolders: ["/data"] });
  expect(computer.calls.at(-1)).toEqual(["setThreadFolders", { t: ["/srv/app", "/data"] }]);

  computer.allowsFolders = false; // the user rejects the shell's own question
  await requestPermission("r2", "shell", { workingDir: "/etc", commands: ["rm -r x", "ls"] });
  expect(openQuestions().at(-1)?.commands).toEqual(["rm -r x", "ls"]);
  answerComputerAsk("r2", "allow");
  await vi.advanceTimersByTimeAsync(10);
  expect(writeRequests().at(-1)).toBe("POST /tunnel/permission-requests/r2/deny {}");
  expect(openQuestions()).toHaveLength(2);
  const notices = (bot.messages.get("t") ?? []).flatMap((row) => (row.kind === "text" ? row.text : []));
  expect(notices).toEqual([
    "Allowed /data on this computer for this thread.",
    'Refused run "rm -r x; ls" on this computer.',
  ]);

  // The response to the first attempt was lost.
  await requestPermission("r3", "zoravar", {});
  const statuses = [502, 404];
  platform.responses["POST /tunnel/permission-requests/r3/approve"] = () => statuses.shift();
  answerComputerAsk("r3", "allow");
  await vi.advanceTimersByTimeAsync(1010);
  expect(bot.messages.get("t")?.at(-1)).toMatchObject({ text: expect.stringContaining("Allowed use your screen") });

  // An answer that could not be sent: the platform repeats the request after a reconnection.
  await requestPermission("r4", "zoravar", {});
  platform.responses["POST /tunnel/permission-requests/r4/deny"] = 500;
  answerComputerAsk("r4", "deny");
  await vi.advanceTimersByTimeAsync(10);
  expect(shownNotices.get().notices).toHaveLength(1);
  const asked = openQuestions().length;
  await requestPermission("r4", "zoravar", {});
  expect(openQuestions()).toHaveLength(asked + 1);
  expect(shownNotices.get().notices).toEqual([]);
  answerComputerAsk("r4", "deny");

  // The bots can't be loaded yet when the bot asks.
  setBots([]);
  computer.allowsFolders = true;
  await requestPermission("r5", "filesystem", { paths: ["/more"] });
  expect(openQuestions().at(-1)).toMatchObject({ id: "r5", botName: "" });
  setBots([bot]);
  answerComputerAsk("r5", "allow");
  await vi.advanceTimersByTimeAsync(10);
  expect(computer.calls.at(-1)).toEqual(["setThreadFolders", { t: ["/srv/app", "/data", "/more"] }]);
  computer.allowsFolders = false;

  const bridge = localComputerBridge();
  const shared = bridge && shareFolder(bridge, bot, "/new");
  await vi.advanceTimersByTimeAsync(0);
  answerComputerAsk(openQuestions().at(-1)?.id ?? "", "allow");
  expect(await shared).toEqual({ status: "denied" });
  stop();
});
