import { tunnelCapability } from "@shared/this-pc/tunnel-protocol";
import { z } from "zod";
import { type CallOptions, cloudApi } from "../../platform/cloud-api";
import { HttpError } from "../../router/responses";

const capabilities = z.array(tunnelCapability.or(z.string())).optional().catch(undefined);

const connectionSchema = z.object({
  isLive: z.boolean().catch(false),
  status: z.string().catch(""),
  capabilities,
  approvedCapabilities: capabilities,
});

export function tunnelPath(tunnelId: string): string {
  return `/tunnel/connections/${encodeURIComponent(tunnelId)}`;
}

/**
 * Fetches whether the platform sees the computer, and which capabilities it offers. Throws if the platform does not
 * respond.
 */
export async function readTunnel(tunnelId: string, options?: CallOptions) {
  const connection = connectionSchema.parse(await cloudApi.get(tunnelPath(tunnelId), options));
  const { isLive, status, approvedCapabilities, capabilities = [] } = connection;
  return { isLive: isLive || status === "online", capabilities: approvedCapabilities ?? capabilities };
}

export function hasStatus(error: unknown, ...statuses: readonly number[]): boolean {
  return error instanceof HttpError && statuses.includes(error.status);
}
