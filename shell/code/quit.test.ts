import { afterEach, expect, test, vi } from "vitest";
import { type QuitDependencies, QuitHandOff } from "./quit";

afterEach(() => vi.useRealTimers());

/** The fake code application never stops, so each case shows which deadline applies. */
test.each([
  { isLoaded: false, isOwn: false, forUpdate: false, replaces: true, calls: [], seconds: 0 },
  { isLoaded: false, isOwn: false, forUpdate: true, replaces: false, calls: [], seconds: 0 },
  { isLoaded: false, isOwn: false, forUpdate: true, replaces: true, calls: ["update false"], seconds: 35 },
  { isLoaded: true, isOwn: false, forUpdate: false, replaces: true, calls: ["announce"], seconds: 0 },
  { isLoaded: true, isOwn: true, forUpdate: false, replaces: true, calls: ["announce", "quit"], seconds: 20 },
  { isLoaded: true, isOwn: true, forUpdate: true, replaces: false, calls: ["announce", "update true"], seconds: 35 },
  { isLoaded: true, isOwn: false, forUpdate: true, replaces: true, calls: ["announce", "update true"], seconds: 35 },
])("quitting twice with %o", async ({ isLoaded, isOwn, forUpdate, replaces, calls, seconds }) => {
  vi.useFakeTimers({ now: 0 });
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const made: string[] = [];
  const neverResolves = (name: string) => new Promise<void>(() => made.push(name));
  const daemon = {
    isOwnDaemonRunning: () => isOwn,
    prepareForUpdateInstall: (options: { alwaysStopDaemon: boolean }) =>
      neverResolves(`update ${options.alwaysStopDaemon}`),
  };
  const code = {
    daemon,
    transport: { closeAllTransportSessions() {} },
    quit: { stopDaemonOnQuit: () => neverResolves("quit") },
    settings: {},
  };
  const handOff = new QuitHandOff({
    loaded: () => (isLoaded ? code : undefined),
    loadDaemonModule: () => daemon,
    available: () => true,
    updateReplacesCode: replaces,
    announceQuit: () => made.push("announce"),
  } as unknown as QuitDependencies);
  const ended = Promise.all([handOff.beforeQuit({ forUpdate }), handOff.beforeQuit({ forUpdate })]).then(() =>
    Date.now(),
  );
  await vi.runAllTimersAsync();
  expect([made, await ended]).toEqual([calls, seconds * 1000]);
});
