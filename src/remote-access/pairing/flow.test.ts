import { companionStateSchema } from "@shared/bridge/remote-access";
import { expect, test } from "vitest";
import {
  INITIAL_PAIRING_FLOW,
  newlyPairedDevice,
  PAIRING_DID_NOT_OPEN,
  pairingGate,
  pairingProblem,
  phonePairingReducer,
  phonePairingStep,
  REMOTE_ACCESS_DID_NOT_START,
} from "./flow";

const companion = (fields: object) => companionStateSchema.parse({ enabled: true, devices: [], ...fields });
const account = (status: "ready" | "connecting" | "signed-out" | "error", available = true) => ({ available, status });
const HOSTED = { endpoints: [{ kind: "hosted" }] }; // `pairingGate` does not validate endpoints

test.each([
  { account: null, state: HOSTED, gate: "open" },
  { account: account("ready"), state: { enabled: false }, gate: "start" },
  { account: account("ready"), state: {}, gate: "wait" },
  { account: account("connecting"), state: { enabled: false }, gate: "wait" },
  { account: account("ready", false), state: {}, gate: "account-required" },
  { account: account("error"), state: {}, gate: "account-required" },
  { account: null, state: {}, gate: "account-required" },
])("the account $account.status and the companion $state: $gate", ({ account, state, gate }) => {
  expect(pairingGate(account, companion(state), false)).toBe(gate);
  expect(pairingGate(account, companion(state), true)).toBe("open");
});

test("an opened pairing is refused unless it is new, well-formed and unexpired", () => {
  const pairing = { token: `pair_${"a".repeat(43)}`, code: "123456", expiresAt: 1001 };
  const problemOf = (fields: object, state: object = {}) =>
    pairingProblem(companion({ pairing: { ...pairing, ...fields }, ...state }), "earlier", 1000);
  expect(problemOf({})).toBeNull();
  for (const fields of [
    ...[{ token: "earlier" }, { token: "pair_short" }, { code: "12345" }],
    ...[{ expiresAt: 1000 }, { expiresAt: "1001" }, { expiresAt: undefined }],
  ]) {
    expect(problemOf(fields)).toBe(PAIRING_DID_NOT_OPEN);
  }
  expect(pairingProblem(companion({ pairing }), pairing.token, 1000)).toBe(PAIRING_DID_NOT_OPEN);
  expect(problemOf({}, { pairing: null })).toBe(PAIRING_DID_NOT_OPEN);
  expect(problemOf({}, { error: " " })).toBe(REMOTE_ACCESS_DID_NOT_START);
  expect(problemOf({}, { enabled: false, error: " Port in use. " })).toBe("Port in use.");
});

test("an attempt goes from the introduction to the first new device", () => {
  const stepOf = (flow = INITIAL_PAIRING_FLOW, conditions = {}) =>
    phonePairingStep(flow, { accountStatus: "signed-out", isPairingOpen: false, isTimedOut: false, ...conditions });
  const devices = ["old", "new", "newer"].map((id) => ({ id, name: id, lastSeenAt: 0, cloudZoravarAccess: false }));

  expect(stepOf()).toBe("intro");
  let flow = phonePairingReducer(INITIAL_PAIRING_FLOW, { type: "start", deviceIds: [] });
  expect(stepOf(flow)).toBe("sign-in");
  expect(stepOf(flow, { accountStatus: "connecting" })).toBe("verifying");
  expect(stepOf(flow, { accountStatus: "connecting", isTimedOut: true })).toBe("sign-in");
  flow = phonePairingReducer(flow, { type: "use-local" });
  expect(stepOf(flow)).toBe("verifying");
  expect(newlyPairedDevice(flow, devices)).toBeUndefined();
  flow = phonePairingReducer(flow, { type: "pairing-opened", deviceIds: ["old"] });
  expect(stepOf(flow)).toBe("qr");
  expect(newlyPairedDevice(flow, devices)?.id).toBe("new");
  flow = phonePairingReducer(flow, { type: "paired", deviceName: "new" });
  expect(stepOf(flow)).toBe("success");
  expect(newlyPairedDevice(flow, devices)).toBeUndefined();
  expect(phonePairingReducer(flow, { type: "reset" })).toBe(INITIAL_PAIRING_FLOW);
});
