import { isRecord } from "@shared/values/is-record";
import { z } from "zod";
import { type MessageKey, translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";

export type VmMode = "shared" | "per-bot";

export type VmRequest = "pull" | "run" | "start" | "stop" | "remove";

const text = z.string().min(1).optional().catch(undefined);
const flag = z.boolean().catch(false);

/** A field that is missing or has the wrong type counts as unknown, so that any response can be shown. */
const statusSchema = z.object({
  mode: z.enum(["shared", "per-bot"]).optional().catch(undefined),
  max_instances: z.int().positive().catch(2),
  platform: text,
  /** The name of the container runtime; "container" is Apple's. */
  runtime: text,
  /** Whether the runtime's background service is running. */
  daemonUp: flag,
  /** Whether the desktop's image is prepared. Servers send its name or a flag. */
  image: z.unknown().optional().transform(Boolean),
  ready: flag,
  container: text,
  imageMatches: flag,
  managed: flag,
  network: text,
  security: text,
  persistence: text,
  problem: text,
  /** Command lines for the user to copy, except `view`: the address of the viewer. */
  commands: z.object({ install: text, runtimeStart: text, pull: text, run: text, view: text }).catch({}),
  viewer_url: text,
  workspace_guest_path: text,
  workspace_path: text,
  driver_version: text,
  image_ref: text,
  base_image_ref: text,
});

/** The container runtime of this computer, and the desktop in it that all bots share. */
export type LocalVmRuntimeStatus = z.infer<typeof statusSchema>;

const FAILURE_KEYS: Readonly<Record<VmRequest, MessageKey>> = {
  pull: "vm.err.prepare",
  run: "vm.err.create",
  start: "vm.err.start",
  stop: "vm.err.stop",
  remove: "vm.deleteError",
};

export async function fetchVmStatus(): Promise<LocalVmRuntimeStatus> {
  const errorText = (code: number) => translate("vm.err.status", { code });
  return parseStatus(await fetchLocalApi("/api/local-computer", { errorText }));
}

export async function requestVmAction(action: VmRequest): Promise<LocalVmRuntimeStatus> {
  const errorText = () => translate(FAILURE_KEYS[action]);
  return parseStatus(await fetchLocalApi(`/api/local-computer/${action}`, { method: "POST", json: {}, errorText }));
}

export function parseStatus(response: unknown): LocalVmRuntimeStatus {
  return statusSchema.parse(isRecord(response) ? response : {});
}

/** Whether there may be a shared desktop. True for an unknown status, so that the desktop can still be deleted. */
export function mayHaveSharedVm(status: LocalVmRuntimeStatus | undefined): boolean {
  return status?.container !== "missing";
}

/**
 * Whether the shared desktop must be replaced: it is outdated, unsafe or was not created by this app. A desktop that is
 * only stopped can be started instead.
 */
export function needsReplacement(status: LocalVmRuntimeStatus): boolean {
  const { imageMatches, managed, network, security, persistence } = status;
  const isUnsafe = [network, security, persistence].includes("unsafe");
  return mayHaveSharedVm(status) && (!imageMatches || !managed || isUnsafe);
}

/**
 * Whether one desktop per bot is selected but unsupported: Apple's runtime cannot give each desktop a port of its own.
 */
export function isUnsupportedPerBot({ mode, runtime }: LocalVmRuntimeStatus): boolean {
  return mode === "per-bot" && runtime === "container";
}

/** Whether bots can use their desktops, or create them. */
export function isVmReady(status: LocalVmRuntimeStatus): boolean {
  if (status.mode !== "per-bot") return status.ready;
  return status.daemonUp && status.image && !isUnsupportedPerBot(status);
}

export function readinessText(status: LocalVmRuntimeStatus): string {
  if (isUnsupportedPerBot(status)) return translate("vm.main.perBotUnsupported");
  if (isVmReady(status)) return translate(status.mode === "per-bot" ? "vm.main.readyPerBot" : "vm.main.ready");
  return status.problem ?? translate("vm.main.notReady");
}

/** The label of the button that deletes the shared desktop. In per-bot mode, that desktop is a leftover. */
export function deleteVmLabel(status: LocalVmRuntimeStatus | undefined): string {
  return translate(status?.mode === "per-bot" ? "vm.safety.deleteLegacy" : "vm.safety.deleteVm");
}
