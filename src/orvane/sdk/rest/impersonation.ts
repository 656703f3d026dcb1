import { z } from "zod";

const STORAGE_KEY = "zendrel.impersonation";

/** Paths of the platform's own administration, which always sees who really asks. */
const ADMIN_PATH = /(^|\/)admin\/(api|analytics)(\/|$)/;

/**
 * Lets somebody of the platform's staff act for an account, in this tab and for a limited time. Another page of the
 * platform writes the grant.
 */
const grantSchema = z.object({
  grantId: z.string().min(1),
  accountId: z.string().min(1),
  expiresAt: z.string(),
});

/** Read from storage once, at the first need; null when there is none, or no longer. */
let grant: z.infer<typeof grantSchema> | null | undefined;

/** Adds the header under which a request is made for another account, while a grant is good. */
export function impersonate(headers: Headers, url: string): void {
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
    // storage that is switched off holds nothing
  }
}
