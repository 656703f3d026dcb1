import { mkdirSync, mkdtempSync, readdirSync, readFileSync, realpathSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { modelRouter } from "@shared/this-pc/model-router";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { ControlOverlay } from "../shell/this-pc/control-overlay/control-overlay";
import { Supervisor } from "../shell/this-pc/supervisor";
import { STUBBORN_SCRIPT, stubbornPrograms } from "./stubborn-program";
import { TunnelStandIn } from "./tunnel-stand-in";

const PROGRAM = resolve("dist/worker/main.js");
const PAIRING = {
  ...{ tunnelId: "00000000-0000-4000-8000-000000000000", token: "secret" },
  ...{ deviceName: "Desk", userId: "ann" },
};

let folder: string;
let tunnel: TunnelStandIn;
let secrets: Map<string, string>;
let isKeyringLocked = false;
let supervisor: Supervisor;
const shortcuts: (() => void)[] = [];

beforeEach(() => {
  for (const level of ["info", "warn"] as const) vi.spyOn(console, level).mockImplementation(() => {});
  folder = realpathSync(mkdtempSync(join(tmpdir(), "orvane's pc-")));
  mkdirSync(join(folder, "project"));
  tunnel = new TunnelStandIn();
  secrets = new Map();
  supervisor = openSupervisor();
});
afterEach(async () => {
  await supervisor.shutdown();
  tunnel.close();
  rmSync(folder, { recursive: true, force: true });
});

const project = () => join(folder, "project");
const runningStubbornPrograms = () => stubbornPrograms(project());
const call = (name: string, args: object) => tunnel.call(name, args, { thread: "thread-1" });
const listProject = () => call("fs.list", { path: project() });

function openSupervisor(): Supervisor {
  return new Supervisor({
    ...{ dataFolder: join(folder, "data"), workerProgram: PROGRAM, driverFolder: null, bundledBrowsers: null },
    ...{ extensionFolder: "", isPackaged: true },
    page: { hasPage: false, send() {} },
    secrets: {
      get: async (name) => (isKeyringLocked ? null : (secrets.get(String(name)) ?? null)),
      set: async (name, value) => void secrets.set(String(name), String(value)),
      delete: async (name) => void secrets.delete(String(name)),
      names: () => [...secrets.keys()],
    },
    shortcuts: {
      register: async (_accelerator, pressed) => {
        shortcuts.push(pressed);
        return () => {};
      },
    },
    desktop: Promise.resolve({ isOnBattery: () => false, preventSleep: () => () => {} }),
    router: async () => modelRouter("http://127.0.0.1:1"),
    overlay: new ControlOverlay({ openHelper: undefined, onStop() {}, onChange() {} }),
    ask: async () => "deny",
    offerMacPermissions() {},
  });
}

/** Pairs the computer, shares the project with a thread, and waits for the connection. */
async function connect(): Promise<void> {
  await supervisor.pair({ ...PAIRING, apiUrl: await tunnel.address() });
  supervisor.folders.approve(project());
  supervisor.setThreadFolders({ "thread-1": [project()], broken: 1 });
  await waitForConnection();
  await expect.poll(async () => (await listProject()).code).toBeUndefined();
}

async function waitForConnection(): Promise<void> {
  await expect.poll(() => supervisor.status().connection).toBe("connected");
}

async function startStubborn(): Promise<void> {
  await call("process_start", { command: "sh", args: ["-c", STUBBORN_SCRIPT], cwd: project() });
  await expect.poll(() => runningStubbornPrograms().length).toBe(2);
}

/** Returns the ids of this process's children that run the worker. */
function workerPids(): number[] {
  return findProcesses(PROGRAM).filter((pid) => readProcessFile(pid, "status").includes(`PPid:\t${process.pid}\n`));
}

/** Returns the ids of the processes whose command line contains the text. */
function findProcesses(text: string): number[] {
  const pids = readdirSync("/proc").filter((name) => /^\d+$/.test(name));
  return pids.map(Number).filter((pid) => readProcessFile(pid, "cmdline").includes(text));
}

function readProcessFile(pid: number, file: string): string {
  try {
    return readFileSync(`/proc/${pid}/${file}`, "utf8");
  } catch {
    return ""; // The process has just ended.
  }
}

test("an app that is not connected starts no worker, and a pairing must be complete", async () => {
  await supervisor.start();
  const apiUrl = await tunnel.address();
  for (const wrong of [{ tunnelId: PAIRING.tunnelId.slice(1) }, { token: "" }, { apiUrl: "file:///etc" }]) {
    await expect(supervisor.pair({ ...PAIRING, apiUrl, ...wrong })).rejects.toThrow("Invalid pairing");
  }
  expect(workerPids()).toEqual([]);
  expect(supervisor.status()).toMatchObject({ paired: false, connection: "offline" });

  await connect();
  expect(supervisor.status()).toMatchObject({ paired: true, deviceName: "Desk", deviceId: PAIRING.tunnelId });
  expect(readFileSync(join(folder, "data/local-computer.json"), "utf8")).not.toContain("secret");
  supervisor.setDesktopControl(false);
  await supervisor.unpair();
  await expect.poll(workerPids).toEqual([]);
  const { paired, folders } = supervisor.status();
  expect([paired, folders.map(({ path }) => path)]).toEqual([false, [project()]]);
});

test("once the keyring is unlocked, the computer connects as soon as it is needed", async () => {
  await supervisor.start();
  await connect();
  await supervisor.shutdown();
  isKeyringLocked = true;
  supervisor = openSupervisor();
  await supervisor.start();
  expect(workerPids()).toEqual([]);
  isKeyringLocked = false;
  await supervisor.reconnect();
  await waitForConnection();
});

test("once the disk has room for the record of actions, the computer connects as soon as it is needed", async () => {
  const record = join(folder, "data/action-ledger.json");
  mkdirSync(record, { recursive: true }); // As on a full disk, the file cannot be written.
  await supervisor.pair({ ...PAIRING, apiUrl: await tunnel.address() });
  await expect.poll(() => vi.mocked(console.info).mock.lastCall?.[0]).toContain("offline — the record of actions");
  rmSync(record, { recursive: true });
  await supervisor.reconnect();
  await waitForConnection();
});

test("a frozen worker is killed with its commands, and the computer stays stopped until its user resumes", async () => {
  await supervisor.start();
  await connect();
  await startStubborn();
  void call("shell.exec", { command: "sleep", args: ["600"], cwd: project() });
  await expect.poll(() => supervisor.status().currentAction?.label).toContain("sleep");
  const [frozen = 0] = workerPids();
  process.kill(frozen, "SIGSTOP");
  shortcuts.at(-1)?.();
  expect(supervisor.status()).toMatchObject({ halted: true, stopping: true, stopConfirmed: null });
  await expect.poll(() => supervisor.status().stopping).toBe(false);
  expect(supervisor.status()).toMatchObject({ stopConfirmed: false, inputsReleased: false });
  await expect.poll(() => runningStubbornPrograms()).toEqual([]);
  await waitForConnection();
  expect(workerPids()).not.toContain(frozen);
  expect(supervisor.status().currentAction).toBeNull();
  expect((await listProject()).code).toBe("STOPPED");

  supervisor.resume();
  await expect.poll(async () => (await listProject()).code).toBeUndefined();
  supervisor.halt("Stopped in a test", "thread-1");
  await expect.poll(() => supervisor.status().stopConfirmed).toBe(true);
  expect(supervisor.status().halted).toBe(false);
});

test("after a sign-out nothing runs until somebody resumes, also in the next run of the app", async () => {
  await supervisor.start();
  await connect();
  await startStubborn();
  await call("browser_open", { url: await tunnel.address() });
  const browserProcesses = () => findProcesses(join(folder, "data/thread-browsers"));
  expect(browserProcesses()).not.toEqual([]);
  supervisor.halt("Signed out of Orvane");
  await expect.poll(() => supervisor.status().stopConfirmed).toBe(true);
  expect(runningStubbornPrograms()).toEqual([]);
  await expect.poll(browserProcesses).toEqual([]);

  await supervisor.shutdown();
  supervisor = openSupervisor();
  await supervisor.start();
  await waitForConnection();
  expect((await listProject()).code).toBe("STOPPED");
  supervisor.resume();
  await expect.poll(async () => (await listProject()).code).toBeUndefined();

  const actionsOfUser = () => [supervisor.status().userId, supervisor.status().actions.length > 0];
  expect(actionsOfUser()).toEqual(["ann", true]);
  const bens = { ...PAIRING, tunnelId: PAIRING.tunnelId.replaceAll("0", "1"), token: "ben's" };
  await supervisor.pair({ ...bens, apiUrl: await tunnel.address(), userId: "ben" });
  expect(actionsOfUser()).toEqual(["ben", false]);

  // Ann's threads still refer to her own pairing.
  expect(supervisor.status()).toMatchObject({ folders: [], deviceIdsOfOthers: { ann: PAIRING.tunnelId } });
  await supervisor.pair({ userId: "ann" });
  await waitForConnection();
  expect(supervisor.status()).toMatchObject({ deviceId: PAIRING.tunnelId, folders: [{ path: project() }] });
  await expect(supervisor.pair({ userId: "cleo" })).rejects.toThrow("Invalid pairing");
});

test.each(["SIGSTOP", "SIGKILL"] as const)("a quit ends what runs, also after a %s of the worker", async (signal) => {
  await supervisor.start();
  await connect();
  await startStubborn();
  for (const pid of workerPids()) process.kill(pid, signal);
  if (signal === "SIGKILL") await expect.poll(() => supervisor.status().connection).toBe("offline");
  await supervisor.shutdown();
  expect([runningStubbornPrograms(), workerPids()]).toEqual([[], []]);
});
