import { z } from "zod";
import { fetchLocalApi, type LocalRequest } from "@/lib/local-api/local-api";

const text = z.string().nullish().catch(null);

const statusSchema = z.object({
  /** False for the desktop app's own server. */
  supported: z.boolean().catch(false),
  customDomain: text,
  serverIpv4: text,
  publicUrl: text,
  /** The address that removing the custom domain restores. */
  fallbackUrl: text,
  /** The loopback ports behind the proxy. */
  webhookPort: z.number().optional(),
  appPort: z.number().optional(),
});

export type CustomDomainStatus = z.infer<typeof statusSchema>;

/** Reads or changes the server's domain. Undefined if the server has no such setting. */
export async function requestCustomDomain(request: LocalRequest = {}): Promise<CustomDomainStatus | undefined> {
  return statusSchema.safeParse(await fetchLocalApi("/api/settings/custom-domain", request)).data;
}
