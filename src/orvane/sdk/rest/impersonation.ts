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
 * Adds the impersonation header while a grant is valid. Reads it from storage each time, because a sign-out deletes it.
 */
export function impersonationHeaders(headers: Headers, url: string): void {
  if (ADMIN_PATH.test(pathOf(url))) return;
  const grant = readGrant();
  if (!grant) return;
  if (Date.parse(grant.expiresAt) > Date.now()) headers.set("x-zendrel-impersonate", grant.grantId);
  else dropGrant();
}

function pathOf(url: string): string {
  return /^https?:/i.test(url) && URL.canParse(url) ? new URL(url).pathname : url;
}

function readGrant(): z.infer<typeof grantSchema> | undefined {
  try {
    return grantSchema.parse(JSON.parse(sessionStorage.getItem(STORAGE_KEY) ?? ""));
  } catch {
    return undefined;
  }
}

function dropGrant(): void {
  try {
    sessionStorage.removeItem(STORAGE_KEY);
  } catch {
    // storage is disabled, so there is no grant to remove
  }
}
