import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PhonePairing } from "@/remote-access/pairing/phone-pairing";
import { viewOf } from "@/remote-access/pairing/use-phone-pairing";
import { ScriptedShell } from "./scripted-shell";

let shell: ScriptedShell;
let pairing: PhonePairing;
let close: () => void;

const view = () => viewOf(pairing.store.get());
const advanceTime = (ms: number) => vi.advanceTimersByTimeAsync(ms);

async function openPage(random?: () => number): Promise<void> {
  shell = new ScriptedShell(random);
  globalThis.vyr = shell.bridge();
  pairing = new PhonePairing();
  close = pairing.open();
  await advanceTime(0);
}

beforeEach(async () => {
  // Wait for the first response, because it generates a real key, which fake timers do not speed up.
  await new ScriptedShell().companion.companion.state();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  await openPage();
});

afterEach(async () => {
  close();
  globalThis.vyr = undefined;
  // After the shell's last responses, no further requests may follow.
  await advanceTime(3000);
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});

test("after any order of steps, no abandoned pairing is open and nothing is busy", async () => {
  close();
  const random = seededRandom(50);
  const pick = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)] as Item;

  for (let order = 0; order < 300; order += 1) {
    await openPage(random);
    const { companion, calls } = shell;
    const foreign = new Set<string | undefined>();
    const closed = vi.spyOn(companion.companion, "pairing");
    globalThis.vyr = shell.bridge();
    if (random() < 0.8) companion.signIn("mara@example.com");
    companion.world.change({ hasTailscale: random() < 0.5 });
    calls.pace = "out of order";

    const steps = {
      ...{ start: pairing.start, again: pairing.start, useLocal: pairing.useLocal, useTailscale: pairing.useTailscale },
      ...{ cancel: pairing.cancel, refreshCode: pairing.refreshCode, retry: pairing.retryAccount },
      off: () => pairing.act((bridge) => bridge.stop()),
      expire: () => companion.expireCode(),
      replace: () => {
        companion.replaceCode();
        foreign.add(companion.openPairing?.token);
      },
      address: () => companion.world.change({ hasSecureAddress: random() < 0.5 }),
      device: () => companion.pairDevice("Phone"),
      fail: () => {
        calls.nextFailure = "The secure connection service had a problem.";
      },
    };
    const taken: string[] = [];
    for (let count = 0; count < 8; count += 1) {
      const name = pick(Object.keys(steps) as (keyof typeof steps)[]);
      // The screens offer a new code only while an old one is displayed.
      if (name === "refreshCode" && view().phase !== "qr") continue;
      taken.push(name);
      void steps[name]();
      await advanceTime(pick([0, 10, 700, 3000]));
    }

    calls.pace = "prompt";
    calls.nextFailure = undefined;
    await advanceTime(45_000);
    const message = `order ${order}: ${taken.join(", ")}`;
    const allowed = [undefined, pairing.store.get().opened?.token, ...foreign];
    expect(allowed, message).toContain(companion.openPairing?.token);
    expect(view(), message).toMatchObject({ busy: false, accountBusy: false });
    expect(view().phase, message).not.toBe("verifying");

    pairing.cancel();
    await advanceTime(15_000);
    expect([undefined, ...foreign], message).toContain(companion.openPairing?.token);
    for (const [isOpening, token] of closed.mock.calls) {
      if (!isOpening) expect(foreign.has(token), message).toBe(false);
    }
    close();
  }
}, 60_000);

/** Goes to the step that displays the code for secure access. */
async function showCode(): Promise<string | undefined> {
  shell.companion.signIn("mara@example.com");
  await advanceTime(10_000);
  pairing.start();
  await advanceTime(0);
  expect(view()).toMatchObject({ phase: "qr", pairingExpired: false, busy: false });
  return shell.companion.openPairing?.token;
}

test("a user signs in by e-mail and pairs a device", async () => {
  const { companion } = shell;
  pairing.setProfileEmail("Mara@Example.com ");
  pairing.start();
  expect(view().phase).toBe("sign-in");
  await pairing.requestCode();
  pairing.setCode("00-00 00 00 123");
  expect(view().code).toBe("00000000");
  await pairing.verifyCode();
  expect(view()).toMatchObject({ accountError: "That code is not valid.", accountBusy: false });

  pairing.setCode(companion.world.get().mailedCode ?? "");
  await pairing.verifyCode();
  expect(view()).toMatchObject({ phase: "verifying", codeSent: false });
  await advanceTime(5000);
  expect(view()).toMatchObject({ phase: "qr", address: "maras-laptop.remote.example", pairingPort: 443 });
  expect(view().pairingLink).toContain(companion.openPairing?.token);

  companion.pairDevice("Phone");
  await advanceTime(1000);
  expect(view().phase).toBe("success");
  pairing.finish();

  // The first device does not count as new in the next attempt.
  await advanceTime(10_000);
  pairing.start();
  await advanceTime(3000);
  expect(view().phase).toBe("qr");
});

test("an expired code is replaced without leaving the step", async () => {
  const first = await showCode();
  await advanceTime(1000);
  expect(view().secondsLeft).toBe(119);
  await advanceTime(120_000);
  expect(view()).toMatchObject({ phase: "qr", pairingExpired: true, secondsLeft: 0 });
  pairing.refreshCode();
  await advanceTime(0);
  expect(view()).toMatchObject({ phase: "qr", pairingExpired: false, secondsLeft: 120 });
  expect(shell.companion.openPairing?.token).not.toBe(first);

  // If the desktop does not respond, the user gets the alternative ways to connect instead of an endless wait.
  shell.companion.expireCode();
  await advanceTime(1000);
  vi.spyOn(shell.companion.companion, "pairing").mockReturnValue(new Promise(() => {}));
  globalThis.vyr = shell.bridge();
  pairing.refreshCode();
  expect(view().busy).toBe(true);
  await advanceTime(30_000);
  expect(view()).toMatchObject({ phase: "sign-in", setupTimedOut: true, busy: false });
});

test("an attempt ends when its code is replaced or its secure address is lost", async () => {
  await showCode();
  shell.companion.replaceCode();
  const foreign = shell.companion.openPairing;
  await advanceTime(1000);
  expect(view()).toMatchObject({ phase: "intro", error: expect.stringContaining("The pairing code changed") });
  await advanceTime(5000);
  expect(shell.companion.openPairing).toBe(foreign);

  await showCode();
  shell.companion.world.change({ hasSecureAddress: false });
  await advanceTime(1000);
  expect(view()).toMatchObject({ phase: "intro", error: expect.stringContaining("HTTPS pairing route") });
  await advanceTime(0);
  expect(shell.companion.openPairing).toBeNull();
});

test("a pairing that opens after Cancel is closed, also if the first try fails", async () => {
  shell.calls.pace = "slow";
  await advanceTime(5000);
  pairing.useLocal();
  await advanceTime(3000); // Remote access is on, and the pairing request is pending.
  pairing.cancel();
  expect(view()).toMatchObject({ phase: "intro", busy: false });
  await advanceTime(1000);
  expect(shell.companion.openPairing).not.toBeNull();
  shell.calls.nextFailure = "The secure connection service had a problem.";
  await advanceTime(30_000);
  expect(shell.calls.nextFailure).toBeUndefined();
  expect(shell.companion.openPairing).toBeNull();
});

test("a page that closes while a pairing opens leaves neither the pairing nor a timer", async () => {
  shell.calls.pace = "slow";
  await advanceTime(5000);
  pairing.useLocal();
  await advanceTime(3000); // Remote access is on, and the pairing request is pending.
  close();
  await advanceTime(1000);
  expect(shell.companion.openPairing).not.toBeNull();
  await advanceTime(10_000);
  expect(shell.companion.openPairing).toBeNull();
  expect(vi.getTimerCount()).toBe(0);
});

test("secure access that does not become ready in 30 seconds times out, and can be tried again", async () => {
  shell.companion.world.change({ hasSecureAddress: false });
  shell.companion.signIn("mara@example.com");
  await advanceTime(10_000);
  pairing.start();
  await advanceTime(29_000);
  expect(view().phase).toBe("verifying");
  await advanceTime(1000);
  expect(view()).toMatchObject({ phase: "sign-in", setupTimedOut: true });
  void pairing.retryAccount();
  await advanceTime(4000);
  expect(view()).toMatchObject({ phase: "qr", setupTimedOut: false });
});

test("what the shell answers wrongly, or too late, changes nothing", async () => {
  const { companion } = shell.companion;
  const state = await companion.state();
  vi.spyOn(companion, "pairing").mockResolvedValue({ pairing: "broken" } as never);
  globalThis.vyr = shell.bridge();
  pairing.useLocal();
  await advanceTime(0);
  expect(view()).toMatchObject({ phase: "intro", busy: false, state: { enabled: true } });
  expect(view().error).toContain("could not be prepared");

  // A read that started before a change ends after it.
  let answer = (_: typeof state) => {};
  vi.spyOn(companion, "state").mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  globalThis.vyr = shell.bridge();
  await advanceTime(10_000);
  await pairing.act((bridge) => bridge.keepAwake(true));
  answer(state);
  await advanceTime(0);
  expect(view().state).toMatchObject({ enabled: true, keepAwake: true });
});

test("the page reads the state every ten seconds, during a pairing every second, and never twice at once", async () => {
  let [reads, underWay, mostAtOnce] = [0, 0, 0];
  const { state } = shell.companion.companion;
  vi.spyOn(shell.companion.companion, "state").mockImplementation(async () => {
    reads += 1;
    underWay += 1;
    mostAtOnce = Math.max(mostAtOnce, underWay);
    const latest = await state();
    underWay -= 1;
    return latest;
  });
  globalThis.vyr = shell.bridge();
  await advanceTime(60_000);
  expect(reads).toBe(6);
  await showCode();
  reads = 0;
  await advanceTime(60_000);
  expect(reads).toBe(60);
  shell.calls.pace = "slow";
  await advanceTime(30_000);
  expect(mostAtOnce).toBe(1);
});

function seededRandom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state * 48_271) % 2_147_483_647;
    return state / 2_147_483_647;
  };
}
