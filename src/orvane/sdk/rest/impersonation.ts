import { z } from "zod";

const STORAGE_KEY = "zendrel.impersonation";

/** The platform's admin routes, which are never impersonated. */
const ADMIN_PATH = /(^|\/)admin\/(api|analytics)(\/|$)/;

/**
 * Validates an impersonation grant, which lets platform staff act as another account in this tab for a limited time.
 * Another page of the platform writes it to storage.
 */
const grantSchema = z.object({
  grantId: z.string().min(1),
  accountId: z.string().min(1),
  expiresAt: z.string(),
});

/**
 * The current impersonation grant. Undefined until first read from storage; null if there is none or it has expired.
 */
let grant: z.infer<typeof grantSchema> | null | undefined;

/** Adds the impersonation header while a grant is valid. */
export function impersonationHeaders(headers: Headers, url: string): void {
  if (ADMIN_PATH.test(pathOf(url))) return;
  if (grant === undefined) grant = readGrant();
  if (!grant) return;
  if (Date.parse(grant.expiresAt) > Date.now()) headers.set("x-zendrel-impersonate", grant.grantId);
  else dropGrant();
}

function pathOf(url: string): string {
  return /^https?:/i.test(url) && URL.canParse(url) ? new URL(url).pathname : url;
}

function readGrant(): z.infer<typeof grantSchema> | null {
  try {
    return grantSchema.parse(JSON.parse(sessionStorage.getItem(STORAGE_KEY) ?? ""));
  } catch {
    return null;
  }
}

function dropGrant(): void {
  grant = null;
  try {
    sessionStorage.removeItem(STORAGE_KEY);
  } catch {
    // storage is disabled, so there is no grant to remove
  }
}
