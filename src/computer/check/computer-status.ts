import { z } from "zod";

/** The backend's records of a bot's computer. A field of an unexpected type counts as missing. */

const text = z.string().optional().catch(undefined);
const flag = z.boolean().optional().catch(undefined);

const computerStatus = z.object({
  surface: text,
  configured: flag,
  ready: flag,
  managed: flag,
  container: text,
  imageMatches: flag,
  problem: text,
  box: z.object({ state: text }).optional().catch(undefined),
  teamComputer: z.object({ id: z.string(), name: z.string() }).optional().catch(undefined),
});

const localVmStatus = z.object({
  mode: text,
  image: text,
  create_supported: flag,
  container: text,
  imageMatches: flag,
  managed: flag,
  network: text,
  security: text,
  persistence: text,
  zoravarReady: flag,
  ready: flag,
  viewer_url: text,
  problem: text,
});

/**
 * The status of a bot's cloud computer. For a bot set to Auto, `surface` names the computer that the backend has
 * chosen.
 */
export type ComputerStatus = z.infer<typeof computerStatus>;
export type LocalVmStatus = z.infer<typeof localVmStatus>;

export function readComputerStatus(response: unknown): ComputerStatus {
  return computerStatus.safeParse(response).data ?? {};
}

export function readLocalVmStatus(response: unknown): LocalVmStatus {
  return localVmStatus.safeParse(response).data ?? {};
}

/** The address of the VM's live desktop. */
export function viewerLinkOf({ viewer_url }: LocalVmStatus): string | undefined {
  return viewer_url?.startsWith("http") ? viewer_url : undefined;
}

export function canCreateVm({ mode, image, create_supported }: LocalVmStatus): boolean {
  return mode === "per-bot" && !!image && create_supported === true;
}
