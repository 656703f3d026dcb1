import { expect, test } from "vitest";
import {
  BUSY_TURN_MESSAGE,
  type CheckResponse,
  type CheckStep,
  MAX_VM_WAITS,
  nextStep,
  type Situation,
} from "./next-step";
import { panelErrorText } from "./panel-error";

const CLOUD: Situation = {
  computer: "cloud",
  backend: "box",
  isExplicitCloud: true,
  isBusy: false,
  startsVps: false,
  canUseCloud: true,
  canUseVm: true,
  canUseLocal: true,
  isLocalReady: true,
  vmWaits: 0,
};
const AUTO: Partial<Situation> = { isExplicitCloud: false };
const VPS: Partial<Situation> = { backend: "vps" };
const VM: Partial<Situation> = { computer: "vm" };

const STARTING_VM = {
  container: "running",
  imageMatches: true,
  managed: true,
  network: "loopback",
  security: "hardened",
  persistence: "durable",
  zoravarReady: false,
};
const CREATABLE_VM = { mode: "per-bot", image: "desktop:1", create_supported: true, container: "missing" };

const box = (state?: string): CheckResponse => ({ to: "computer", status: { configured: true, box: { state } } });
const vps = (status: object): CheckResponse => ({ to: "computer", status: { configured: true, ...status } });
const vm = (status: object): CheckResponse => ({ to: "vm", status });
const failedProvision = (message: string, status?: number): CheckResponse => ({
  to: "provision",
  failure: { message, status },
});

const CASES: readonly [string, Partial<Situation>, CheckResponse | undefined, CheckStep & { text?: string }][] = [
  ["Auto is undecided", { computer: undefined }, undefined, { phase: "checking" }],
  ["Auto found nothing", { computer: "auto" }, undefined, { phase: "auto-unavailable" }],
  ["off", { computer: "off" }, undefined, { phase: "off" }],
  ["the browser only", { computer: "browser" }, undefined, { phase: "browser" }],
  ["this computer", { computer: "local" }, undefined, { phase: "local" }],
  ["no report yet", { computer: "local", isLocalReady: false }, undefined, { phase: "local-unavailable" }],
  [
    "an engine without local control",
    { computer: "local", canUseLocal: false },
    undefined,
    { phase: "local-unavailable", text: "This model engine cannot control this computer" },
  ],

  ["a VM", VM, undefined, { phase: "checking", request: "vm" }],
  ["an engine without VMs", { ...VM, canUseVm: false }, undefined, { phase: "vm-unavailable", text: "cannot use the" }],
  ["a ready VM", VM, vm({ ready: true }), { phase: "vm" }],
  ["a starting VM", { ...VM, vmWaits: MAX_VM_WAITS - 1 }, vm(STARTING_VM), { phase: "checking", isWaiting: true }],
  [
    "a VM that never starts",
    { ...VM, vmWaits: MAX_VM_WAITS },
    vm({ ...STARTING_VM, problem: "No desktop" }),
    { phase: "vm-unavailable", text: "No desktop. Open Settings" },
  ],
  [
    "an exposed VM",
    VM,
    vm({ ...STARTING_VM, network: "unsafe" }),
    { phase: "vm-unavailable", text: "is not ready. O" },
  ],
  ["no VM yet", VM, vm(CREATABLE_VM), { phase: "vm-unavailable" }],
  ["a failed VM request", VM, { to: "vm", failure: { message: "Gone" } }, { phase: "vm-unavailable", text: "Gone" }],

  ["a cloud computer", {}, undefined, { phase: "checking", request: "computer" }],
  ["an engine without the cloud", { canUseCloud: false }, undefined, { phase: "error", text: "Pick another model" }],
  ["a box", {}, box("archived"), { phase: "starting", request: "provision" }],
  ["a running box of a busy bot", { isBusy: true }, box("running"), { phase: "ready" }],
  ["a sleeping box of a busy bot", { isBusy: true }, box("archived"), { phase: "busy-box" }],
  ["Auto with a running box", AUTO, box("idle"), { phase: "ready" }],
  ["Auto with a sleeping box", AUTO, box("stopped"), { phase: "show-sleeping-box" }],
  ["Auto with a new box", AUTO, box("creating"), { phase: "show-pending-box" }],
  ["Auto with no box", AUTO, box(), { phase: "auto-unavailable" }],
  ["no cloud", {}, { to: "computer", status: {} }, { phase: "unconfigured" }],
  [
    "a team's computer",
    AUTO,
    { to: "computer", status: { teamComputer: { id: "1", name: "Shared" }, problem: "Asleep" } },
    { phase: "team-box", text: "Asleep" },
  ],
  ["a started box", {}, { to: "provision", status: {} }, { phase: "ready" }],
  ["a box in use", {}, failedProvision(`Sorry: ${BUSY_TURN_MESSAGE}.`, 409), { phase: "busy-box" }],
  [
    "a box being changed",
    {},
    failedProvision("this bot's cloud computer is being changed — wait for it to finish", 409),
    { phase: "checking", isWaiting: true },
  ],
  ["a failed start", {}, failedProvision("No credit", 402), { phase: "error", text: "No credit" }],

  ["no VPS alias", VPS, { to: "computer", status: {} }, { phase: "vps-unconfigured", text: "SSH config alias" }],
  ["a ready VPS", VPS, vps({ ready: true }), { phase: "ready" }],
  ["an old VPS", VPS, vps({ managed: true, problem: "Old" }), { phase: "vps-incompatible", text: "Old" }],
  ["an empty VPS", VPS, vps({ container: "missing" }), { phase: "starting", request: "provision" }],
  ["a VPS that stays down", VPS, { to: "provision", status: {} }, { phase: "error", text: "VPS Cua desktop" }],
  [
    "Auto with a stopped VPS",
    { ...VPS, ...AUTO, startsVps: true },
    vps({ container: "stopped" }),
    { phase: "vps-stopped", text: "No ready VPS container. Auto will prepare" },
  ],
  [
    "Auto with a VPS",
    { ...VPS, ...AUTO },
    vps({ problem: "Busy" }),
    { phase: "vps-unconfigured", text: "Busy. Enable" },
  ],
];

test.each(CASES)("%s", (_, situation, response, { text, ...expected }) => {
  const { error, ...step } = nextStep({ ...CLOUD, ...situation }, response);
  expect(step).toEqual(expected);
  expect(error && panelErrorText(error)).toEqual(text && expect.stringContaining(text));
});
