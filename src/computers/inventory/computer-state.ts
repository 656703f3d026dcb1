import { type MessageKey, translate } from "@/lib/language/translate";
import type { Tone } from "@/ui/tone";
import type { CloudBoxRecord, PerBotVmRecord, VpsComputerRecord } from "./computer-records";

const VM_STATE_KEYS = {
  unmanaged: "vm.state.notManaged",
  "in-use": "vm.state.inUse",
  stopped: "vm.state.stopped",
  running: "vm.state.running",
  attention: "vm.state.attention",
  sleeping: "vm.state.sleeping",
  "going-to-sleep": "vm.state.goingToSleep",
  starting: "vm.state.starting",
  restarting: "vm.state.restarting",
  removing: "vm.state.removing",
  paused: "vm.state.paused",
} satisfies Record<string, MessageKey>;

export type ComputerState = keyof typeof VM_STATE_KEYS;

/** The states by the names that the hosting service uses. */
const CLOUD_STATES: Readonly<Record<string, ComputerState>> = {
  removing: "removing",
  archived: "sleeping",
  stopped: "sleeping",
  archiving: "going-to-sleep",
  stopping: "going-to-sleep",
  idle: "running",
  ready: "running",
  running: "running",
  init: "starting",
  provisioning: "starting",
  provisioned: "starting",
  cloning: "starting",
  starting: "starting",
};

/** The states by the names that the container runtime uses. */
const CONTAINER_STATES: Readonly<Record<string, ComputerState>> = {
  running: "running",
  restarting: "restarting",
  removing: "removing",
  created: "stopped",
  exited: "stopped",
  paused: "paused",
};

export function vmStateLabel(state: ComputerState): string {
  return translate(VM_STATE_KEYS[state]);
}

/** The colour for a state. Undefined for a computer that is stopped, paused or asleep. */
export function stateTone(state: ComputerState): Tone | undefined {
  if (state === "in-use" || state === "running") return "success";
  const isAtRest = ["sleeping", "going-to-sleep", "stopped", "paused"].includes(state);
  return isAtRest ? undefined : "warning";
}

export function cloudBoxDisplayState({ inUse, state }: CloudBoxRecord): ComputerState {
  return inUse ? "in-use" : lookUpState(CLOUD_STATES, state);
}

export function canSleep({ state }: CloudBoxRecord): boolean {
  return lookUpState(CLOUD_STATES, state) === "running";
}

export function vpsComputerState({ inUse, state }: VpsComputerRecord): ComputerState {
  return inUse ? "in-use" : lookUpState(CONTAINER_STATES, state);
}

export function localVmState({ managed, inUse, container, ready }: PerBotVmRecord): ComputerState {
  if (!managed) return "unmanaged";
  if (inUse) return "in-use";
  if (container === "stopped") return "stopped";
  return ready ? "running" : "attention";
}

/** The end of the id in a container's name, by which the user can tell orphaned computers apart. */
export function shortContainerId(name: string): string {
  return /-[0-9a-f]{4}([0-9a-f]{8})$/i.exec(name)?.[1]?.toLowerCase() ?? "unknown";
}

function lookUpState(states: Readonly<Record<string, ComputerState>>, word: string): ComputerState {
  return (Object.hasOwn(states, word) && states[word]) || "attention";
}

export function ownershipText({ orphaned }: CloudBoxRecord | VpsComputerRecord): string {
  return translate(orphaned ? "vm.owner.gone" : "vm.owner.owned");
}
