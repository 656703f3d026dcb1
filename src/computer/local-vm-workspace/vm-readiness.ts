import { z } from "zod";

const statusSchema = z.object({
  mode: z.enum(["shared", "per-bot"]).optional(),
  max_instances: z.int().positive().optional(),
  container: z.enum(["running", "stopped", "missing"]).optional(),
  network: z.enum(["loopback", "unsafe", "unknown"]).optional(),
  security: z.enum(["hardened", "unsafe", "unknown"]).optional(),
  persistence: z.enum(["durable", "unsafe", "unknown"]).optional(),
  zoravarReady: z.boolean().optional(),
  ready: z.boolean().optional(),
  viewer_url: z.string().min(1).optional(),
});

export interface VmReadiness {
  readonly isReady: boolean;
  readonly container: "running" | "stopped" | "missing" | "unknown";
  /** Set only if the VM is ready. */
  readonly viewerUrl?: string;
}

/**
 * Whether a VM can be shown in a native view. Such a view is less restricted than the page, so a response with any
 * unexpected field counts as "not ready".
 */
export function localVmReadiness(response: unknown): VmReadiness {
  const status = statusSchema.safeParse(response).data ?? {};
  const { container = "unknown", ready, zoravarReady, network, security, persistence, viewer_url } = status;
  const isSafe = network === "loopback" && security === "hardened" && persistence === "durable";
  const isReady = ready === true && zoravarReady === true && container === "running" && isSafe;
  return { isReady, container, ...(isReady && { viewerUrl: viewer_url }) };
}
