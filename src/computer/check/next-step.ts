import { isComputerBusyConflict } from "@/lib/computer/busy-conflict";
import type { ComputerPlace } from "@/lib/records/computer";
import { type ComputerStatus, canCreateVm, type LocalVmStatus } from "./computer-status";
import type { ComputerPanelError } from "./panel-error";

/** The state of a thread's computer, as far as the panel knows it. */
export type ComputerPhase =
  | "checking"
  | "off"
  | "local"
  | "local-unavailable"
  | "vm"
  | "vm-unavailable"
  | "browser"
  | "auto-unavailable"
  | "error"
  | "starting"
  | "ready"
  | "busy-box"
  | "unconfigured"
  | "team-box"
  | "show-ready-box"
  | "show-sleeping-box"
  | "show-pending-box"
  | "vps-unconfigured"
  | "vps-incompatible"
  | "vps-stopped";

/** The facts that a check starts from, before any request to the backend. */
export interface Situation {
  /**
   * Where the bot works. For a bot set to Auto: undefined until the backend has chosen a computer, "auto" if there is
   * none.
   */
  readonly computer: ComputerPlace | undefined;
  readonly backend: "box" | "vps";
  /** Whether the user has explicitly chosen the cloud for this bot, so that its computer may be created or woken. */
  readonly isExplicitCloud: boolean;
  readonly isBusy: boolean;
  readonly startsVps: boolean;
  readonly canUseCloud: boolean;
  readonly canUseVm: boolean;
  readonly canUseLocal: boolean;
  /** Whether the shell has reported that local control works. */
  readonly isLocalReady: boolean;
  /** The number of times that the check has already waited for the VM's desktop. */
  readonly vmWaits: number;
}

export type CheckRequest = "vm" | "computer" | "provision";

export type CheckResponse =
  | { readonly to: "vm"; readonly status: LocalVmStatus }
  | { readonly to: "computer" | "provision"; readonly status: ComputerStatus }
  | { readonly to: CheckRequest; readonly failure: Failure };

interface Failure {
  readonly message: string;
  readonly status?: number;
}

export interface CheckStep {
  readonly phase: ComputerPhase;
  readonly error?: ComputerPanelError;
  /** The request whose response decides the next step. If there is none, the check is complete. */
  readonly request?: CheckRequest;
  /** Whether to repeat the check after a delay. */
  readonly isWaiting?: true;
}

export const MAX_VM_WAITS = 15;
export const BUSY_TURN_MESSAGE = "this bot's cloud computer is being used by an active turn — interrupt it first";

const READY_BOX_STATES = ["idle", "ready", "running"];
const SLEEPING_BOX_STATES = ["archived", "stopped"];

/** Returns the next step of a check, given the last response. Without a response, returns the first step. */
export function nextStep(situation: Situation, response?: CheckResponse): CheckStep {
  if (response) return "failure" in response ? afterFailure(situation, response) : afterResponse(situation, response);
  const { computer } = situation;
  switch (computer) {
    case undefined:
      return { phase: "checking" };
    case "auto":
      return { phase: "auto-unavailable" };
    case "off":
    case "browser":
      return { phase: computer };
    case "local":
      if (!situation.canUseLocal) return { phase: "local-unavailable", error: { key: "computer.err.localEngine" } };
      return { phase: situation.isLocalReady ? "local" : "local-unavailable" };
    case "vm":
      if (!situation.canUseVm) return { phase: "vm-unavailable", error: { key: "computer.err.vmEngine" } };
      return { phase: "checking", request: "vm" };
    case "cloud":
      if (situation.canUseCloud) return { phase: "checking", request: "computer" };
      return {
        phase: "error",
        error: { key: situation.backend === "vps" ? "computer.err.vpsEngine" : "computer.err.cloudEngine" },
      };
  }
}

function afterResponse(situation: Situation, response: Exclude<CheckResponse, { failure: Failure }>): CheckStep {
  if (response.to === "vm") return afterVmStatus(response.status, situation.vmWaits);
  const { status, to } = response;
  if (situation.backend === "vps") return to === "computer" ? afterVpsStatus(situation, status) : afterVpsStart(status);
  return to === "computer" ? afterBoxStatus(situation, status) : { phase: "ready" };
}

function afterFailure({ computer, backend }: Situation, { failure }: { readonly failure: Failure }): CheckStep {
  if (computer === "vm") return { phase: "vm-unavailable", error: failure.message };
  if (backend === "box" && isBusyTurnConflict(failure)) return { phase: "busy-box" };
  if (backend === "box" && isComputerBusyConflict(failure)) return { phase: "checking", isWaiting: true };
  return { phase: "error", error: failure.message };
}

function afterVmStatus(vm: LocalVmStatus, waits: number): CheckStep {
  if (vm.ready) return { phase: "vm" };
  if (isDesktopStarting(vm) && waits < MAX_VM_WAITS) return { phase: "checking", isWaiting: true };
  if (canCreateVm(vm) && vm.container === "missing") return { phase: "vm-unavailable" };
  return {
    phase: "vm-unavailable",
    error: { key: "computer.err.vmOpenSettings", problem: vm.problem, fallbackKey: "computer.err.vmNotReady" },
  };
}

/** Whether the VM is running and only its desktop has not started yet. */
function isDesktopStarting(vm: LocalVmStatus): boolean {
  return (
    vm.container === "running" &&
    vm.imageMatches === true &&
    vm.managed === true &&
    vm.network === "loopback" &&
    vm.security === "hardened" &&
    vm.persistence === "durable" &&
    vm.zoravarReady === false
  );
}

function afterVpsStatus({ isExplicitCloud, startsVps }: Situation, status: ComputerStatus): CheckStep {
  const { configured, ready, managed, container, imageMatches, problem } = status;
  if (!configured) return { phase: "vps-unconfigured", error: { key: "computer.err.vpsAlias" } };
  if (ready) return { phase: "ready" };
  if (managed && container !== "missing" && !imageMatches) return { phase: "vps-incompatible", error: problem };
  if (isExplicitCloud) return { phase: "starting", request: "provision" };
  return {
    phase: container === "stopped" ? "vps-stopped" : "vps-unconfigured",
    error: {
      key: startsVps ? "computer.err.vpsAuto" : "computer.err.vpsManual",
      problem,
      fallbackKey: "computer.err.vpsNoContainer",
    },
  };
}

function afterVpsStart({ ready, problem }: ComputerStatus): CheckStep {
  return ready ? { phase: "ready" } : { phase: "error", error: problem || { key: "computer.err.vpsNotReady" } };
}

function afterBoxStatus(
  situation: Situation,
  { configured = false, box, teamComputer, problem }: ComputerStatus,
): CheckStep {
  const state = resolveBoxDisplayState({
    isExplicit: situation.isExplicitCloud,
    isConfigured: configured,
    boxState: box?.state,
    canUseCloud: situation.canUseCloud,
    hasTeamComputer: teamComputer !== undefined,
    isBusy: situation.isBusy,
  });
  if (!configured && !teamComputer) return { phase: "unconfigured" };
  switch (state) {
    case "team-box":
      return { phase: state, error: problem };
    case "attach-ready-box":
    case "show-ready-box":
      return { phase: "ready" };
    case "ensure-box":
      return { phase: "starting", request: "provision" };
    default:
      return { phase: state };
  }
}

interface BoxSituation {
  readonly isExplicit: boolean;
  readonly isConfigured: boolean;
  readonly boxState: string | undefined;
  readonly canUseCloud: boolean;
  readonly hasTeamComputer: boolean;
  readonly isBusy: boolean;
}

/**
 * Decides what to do about a hosted computer. One is created or woken only if the user has explicitly chosen the cloud.
 */
function resolveBoxDisplayState(box: BoxSituation) {
  const { isExplicit, isConfigured, boxState, canUseCloud, hasTeamComputer, isBusy } = box;
  if (!isExplicit && hasTeamComputer) return "team-box";
  if (!isConfigured) return isExplicit ? "unconfigured" : "auto-unavailable";
  if (!canUseCloud) return "auto-unavailable";
  if (isExplicit) {
    if (!isBusy) return "ensure-box";
    return isReadyBox(boxState) ? "attach-ready-box" : "busy-box";
  }
  if (boxState === undefined) return "auto-unavailable";
  if (isReadyBox(boxState)) return "show-ready-box";
  return SLEEPING_BOX_STATES.includes(boxState) ? "show-sleeping-box" : "show-pending-box";
}

export function isReadyBox(state: string | undefined): boolean {
  return state !== undefined && READY_BOX_STATES.includes(state);
}

/** Whether the request failed because a running turn is using the hosted computer. */
function isBusyTurnConflict({ status = 409, message }: Failure): boolean {
  return status === 409 && message.includes(BUSY_TURN_MESSAGE);
}
