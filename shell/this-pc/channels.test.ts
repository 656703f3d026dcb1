import { randomUUID } from "node:crypto";
import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  realpathSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { modelRouter } from "@shared/this-pc/model-router";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { askUser } from "./ask-user";
import { registerThisPcHandlers } from "./channels";
import { ControlOverlay } from "./control-overlay/control-overlay";
import { changedApps, defaultApps } from "./default-apps";
import { SavedState } from "./saved-state";
import { macPermissionOffer } from "./start-this-pc";
import { Supervisor } from "./supervisor";

let root: string;
let answer: string | undefined;
let asked: string[];
let whileAsked: () => void;
let handlers: Map<string, (...parameters: unknown[]) => unknown>;
let secretNames: string[];
const call = async (channel: string, ...parameters: unknown[]) =>
  handlers.get(`local-computer:${channel}`)?.(...parameters);

beforeEach(() => {
  root = realpathSync(mkdtempSync(join(tmpdir(), "orvane-channels-")));
  answer = "Deny";
  asked = [];
  whileAsked = () => {};
  handlers = new Map();
  secretNames = [];
  startShell();
});
afterEach(() => rmSync(root, { recursive: true, force: true }));

function startShell(): void {
  const supervisor = new Supervisor({
    ...{ dataFolder: join(root, "data"), workerProgram: "", driverFolder: null, bundledBrowsers: null },
    ...{ extensionFolder: "", isPackaged: true },
    page: { hasPage: true, send() {} },
    secrets: { get: async () => null, set: async () => {}, delete: async () => {}, names: () => secretNames },
    shortcuts: { register: async () => undefined },
    desktop: Promise.resolve({ isOnBattery: () => false, preventSleep: () => () => {} }),
    router: async () => modelRouter(undefined),
    overlay: new ControlOverlay({ openHelper: undefined, onStop() {}, onChange() {} }),
    ask: async () => "deny",
    offerMacPermissions() {},
  });
  const showMessage = async ({ detail }: { readonly detail: string }) => {
    asked.push(detail);
    whileAsked();
    return answer;
  };
  registerThisPcHandlers(
    { handle: (channel, handler) => void handlers.set(channel, handler) },
    {
      ...{ supervisor, extensionFolder: "", showInFileManager: async () => {} },
      folders: {
        async choose() {
          whileAsked();
          return join(root, "picked");
        },
      },
      ask: askUser({ showMessage }, async () => {}),
    },
  );
}

test("only a dialog of the shell approves a folder", async () => {
  const folder = join(root, "project");
  mkdirSync(folder);
  mkdirSync(join(root, "picked"));
  await expect(call("allow-folder", 5)).rejects.toThrow("No folder to allow");
  for (const closed of ["Deny", undefined]) {
    answer = closed;
    expect(await call("allow-folder", folder)).toBeNull();
  }
  expect(await call("check-folder", folder)).toEqual({ path: folder, exists: true, approved: false });
  expect(existsSync(join(root, "data/local-computer.json"))).toBe(false);

  answer = "Allow";
  symlinkSync(folder, join(root, "link"));
  expect(await call("allow-folder", join(root, "link"))).toEqual({ path: folder, name: "project" });
  expect(await call("pick-folder")).toEqual({ path: join(root, "picked"), name: "picked" });
  expect(asked.map((detail) => detail.split("\n")[0])).toEqual([folder, folder, folder]);
  expect(await call("check-folder", join(root, "link"))).toEqual({ path: folder, exists: true, approved: true });
  expect(await call("check-folder", 5)).toEqual({ path: "", exists: false, approved: false });
  // Simulates a Windows network path: checking such a path signs in to another computer, so the link must not be
  // followed.
  const onNetwork = `/${join(root, "link")}`;
  expect(await call("check-folder", onNetwork)).toEqual({ path: onNetwork, exists: true, approved: false });
  await expect(call("allow-folder", join(root, "missing"))).rejects.toThrow("is not a folder on this computer");
  const { folders } = (await call("forget-folder", folder)) as { folders: { path: string }[] };
  expect(folders.map(({ path }) => path)).toEqual([join(root, "picked")]);
  rmSync(join(root, "picked"), { recursive: true });
  await expect.poll(() => call("status")).toMatchObject({ folders: [{ name: "picked", exists: false }] });
});

test.each(["allow-folder", "pick-folder"])("%s says when a folder holds all files of the user", async (channel) => {
  const home = join(root, "picked");
  mkdirSync(home);
  vi.stubEnv("HOME", join(home, "ada"));
  answer = "Deny";
  expect(await call(channel, home)).toBeNull();
  vi.unstubAllEnvs();
  expect(asked).toEqual([expect.stringContaining("the sign-ins and keys of your programs")]);
});

test.each(["allow-folder", "pick-folder"])("%s approves no folder that becomes a link meanwhile", async (channel) => {
  const [folder, secrets] = [join(root, "picked"), join(root, "secrets")];
  for (const path of [folder, secrets]) mkdirSync(path);
  answer = "Allow";
  whileAsked = () => {
    rmSync(folder, { recursive: true });
    symlinkSync(secrets, folder);
  };
  await expect(call(channel, folder)).rejects.toThrow("become a link");
  expect(await call("check-folder", secrets)).toMatchObject({ approved: false });
});

test("two questions are asked one after the other, so that a double-click can't answer both", async () => {
  const answers: ((answer: string) => void)[] = [];
  const ask = askUser({ showMessage: () => new Promise((resolve) => answers.push(resolve)) }, async () => {});
  const [first, second] = [ask("May it?", "one"), ask("May it?", "two")];
  await vi.waitFor(() => expect(answers).toHaveLength(1));
  answers[0]?.("Allow");
  expect(await first).toBe("allow");
  await vi.waitFor(() => expect(answers).toHaveLength(2));
  answers[1]?.("Deny");
  expect(await second).toBe("deny");
});

test("a sign-out stops the computer also if that can't be saved", async () => {
  writeFileSync(join(root, "data"), "not a folder");
  await expect(call("halt", "Signed out of Orvane")).rejects.toThrow();
  expect(await call("status")).toMatchObject({ halted: true, haltedAt: expect.any(Number), stopConfirmed: true });
});

test("on a full disk, a sign-out, a forgotten folder and an end of the pairing last beyond a restart", async () => {
  const picked = join(root, "picked");
  mkdirSync(picked);
  await call("pair", { tunnelId: randomUUID(), token: "token", apiUrl: "http://127.0.0.1", userId: "ann" });
  await call("pick-folder");
  mkdirSync(join(root, "data/local-computer.json.new/taken"), { recursive: true }); // Makes each new file fail.
  await expect(call("set-keep-awake", true)).rejects.toThrow();
  await call("halt", "Signed out of Orvane");
  startShell();
  expect(await call("status")).toMatchObject({ halted: true, userId: "ann" });
  await call("resume");
  startShell();
  expect(await call("status")).toMatchObject({ halted: false, userId: "ann", folders: [{ path: picked }] });
  await call("forget-folder", picked);
  await call("unpair");
  startShell();
  expect(await call("status")).toMatchObject({ deviceId: null, folders: [] });
});

test("what one account has approved for its bots is not open to those of the next", async () => {
  const [folder, data] = [join(root, "picked"), join(root, "data")];
  mkdirSync(folder);
  const pairing = { tunnelId: randomUUID(), token: "token", apiUrl: "http://127.0.0.1" };
  const pairFor = async (userId: string) => {
    await call("pair", { ...pairing, userId });
    const { browserRoot, fastSecret } = new SavedState(data);
    return { browserRoot, fastSecret, ...((await call("check-folder", folder)) as object) };
  };
  await pairFor("ann");
  await call("pick-folder");
  const anns = await pairFor("ann");
  expect(anns).toMatchObject({ approved: true, browserRoot: data });
  const bens = await pairFor("ben");
  expect(bens).toMatchObject({ approved: false, browserRoot: join(data, "accounts/ben") });
  expect(bens.fastSecret).not.toBe(anns.fastSecret);
  expect(await pairFor("ann")).toEqual(anns);
  await expect(pairFor("../ann")).rejects.toThrow("Invalid pairing");
});

test("a pairing without an owner, which an earlier version has stored, stays with the user who claims it", async () => {
  const [folder, data] = [join(root, "project"), join(root, "data")];
  for (const path of [folder, data]) mkdirSync(path);
  const earlier = { tunnelId: randomUUID(), apiUrl: "http://127.0.0.1", folders: [folder] };
  writeFileSync(join(data, "local-computer.json"), JSON.stringify(earlier));
  secretNames = ["local-computer.token"];
  startShell();
  const claimed = { paired: true, userId: "ann", deviceId: earlier.tunnelId };
  expect(await call("pair", { userId: "ann" })).toMatchObject(claimed);
  await expect(call("pair", { userId: "ben" })).rejects.toThrow("Invalid pairing");
  const bens = { tunnelId: randomUUID(), token: "token", apiUrl: "http://127.0.0.1", userId: "ben" };
  expect(await call("pair", bens)).toMatchObject({ deviceId: bens.tunnelId, folders: [] });
  expect(await call("pair", { userId: "ann" })).toMatchObject({ ...claimed, folders: [{ path: folder }] });
});

test("choices that can't be read are kept aside, not overwritten", () => {
  const data = join(root, "damaged");
  mkdirSync(data);
  writeFileSync(join(data, "local-computer.json"), '{"folders": ["/home/me/proj');
  new SavedState(data).change({ keepAwake: true });
  const kept = readdirSync(data).map((name) => readFileSync(join(data, name), "utf8"));
  expect(kept).toContain('{"folders": ["/home/me/proj');
  expect(new SavedState(data).current).toMatchObject({ folders: [], keepAwake: true });
});

test("a sign-in window that no worker can open, or clear, is reported", async () => {
  for (const channel of ["sign-in-open", "sign-in-clear"]) await expect(call(channel)).rejects.toThrow("try again");
});

test("lists the files of approved folders, the nearest first", async () => {
  const folder = join(root, "picked");
  const deep = join(folder, "1/2/3/4/5/6");
  for (const path of [join(deep, "7"), join(folder, "node_modules"), join(root, "other")]) {
    mkdirSync(path, { recursive: true });
    writeFileSync(join(path, "hidden"), "");
  }
  writeFileSync(join(deep, "last"), "");
  writeFileSync(join(folder, "1/first"), "");
  symlinkSync(join(root, "other"), join(folder, "link"));
  await call("pick-folder");
  const files = (await call("list-files", [folder, join(root, "other"), 5])) as { rel: string; root: string }[];
  expect(files.map(({ rel }) => rel)).toEqual(["1/first", "1/2/3/4/5/6/last"]);
  expect(files[0]?.root).toBe(folder);
  expect(await call("list-files", "all")).toEqual([]);

  for (let count = 0; count < 3100; count++) writeFileSync(join(folder, `file-${count}`), "");
  expect(await call("list-files", [folder])).toHaveLength(3000);
});

test("a default app that is gone gives way to the first installed one", () => {
  const system = { platform: "linux", env: { PATH: `${root}:/nowhere` } };
  for (const program of ["chromium", "firefox", "code"]) {
    writeFileSync(join(root, program), "");
    chmodSync(join(root, program), 0o755);
  }
  const chosen = changedApps({}, { browser: "firefox", editor: "notepad", terminal: 5 }, system);
  expect(chosen).toEqual({ browser: "firefox" });
  expect(defaultApps(chosen, system)).toMatchObject({ browser: "firefox", editor: "code", terminal: null });
  rmSync(join(root, "firefox"));
  expect(defaultApps(chosen, system).browser).toBe("chromium");
});

test("missing permissions of macOS are offered once, but again after a time without a window", async () => {
  const showMessage = vi.fn(async () => "Later");
  showMessage.mockRejectedValueOnce(new Error("The window shows no page"));
  const offer = macPermissionOffer({ showMessage });
  for (const calls of [1, 2, 2]) {
    await offer({ type: "permissions", screenRecording: false, accessibility: true });
    expect(showMessage).toHaveBeenCalledTimes(calls);
  }
});
