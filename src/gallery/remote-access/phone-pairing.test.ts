import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PhonePairing } from "@/remote-access/pairing/phone-pairing";
import { viewOf } from "@/remote-access/pairing/use-phone-pairing";
import { ScriptedShell } from "./scripted-shell";

let shell: ScriptedShell;
let pairing: PhonePairing;
let close: () => void;

const view = () => viewOf(pairing.store.get());
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

async function open(random?: () => number): Promise<void> {
  shell = new ScriptedShell(random);
  globalThis.vyr = shell.bridge();
  pairing = new PhonePairing();
  close = pairing.open();
  await pass(0);
}

beforeEach(async () => {
  // The first answer waits for a real key, which fake time does not speed up.
  await new ScriptedShell().companion.companion.state();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  await open();
});

afterEach(() => {
  close();
  globalThis.vyr = undefined;
  // Nothing may go on after the page has closed.
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});

test("after any order of steps, no abandoned pairing is open and nothing is busy", async () => {
  close();
  const random = seededRandom(50);
  const pick = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)] as Item;

  for (let order = 0; order < 300; order += 1) {
    await open(random);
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
      // The screens offer a new code only in place of an old one.
      if (name === "refreshCode" && view().phase !== "qr") continue;
      taken.push(name);
      void steps[name]();
      await pass(pick([0, 10, 700, 3000]));
    }

    calls.pace = "prompt";
    calls.nextFailure = undefined;
    await pass(45_000);
    const message = `order ${order}: ${taken.join(", ")}`;
    const allowed = [undefined, pairing.store.get().opened?.token, ...foreign];
    expect(allowed, message).toContain(companion.openPairing?.token);
    expect(view(), message).toMatchObject({ busy: false, accountBusy: false });
    expect(view().phase, message).not.toBe("verifying");

    pairing.cancel();
    await pass(15_000);
    expect([undefined, ...foreign], message).toContain(companion.openPairing?.token);
    for (const [isOpening, token] of closed.mock.calls) {
      if (!isOpening) expect(foreign.has(token), message).toBe(false);
    }
    close();
  }
}, 60_000);

function seededRandom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state * 48_271) % 2_147_483_647;
    return state / 2_147_483_647;
  };
}
