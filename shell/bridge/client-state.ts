import { BACKUP_BROWSER_KEYS } from "@shared/backups/browser-keys";
import { ignored } from "@shared/errors/ignored";
import type { PageMessages } from "../host/page-messages";
import type { PageSwitches } from "./page-switches";

const MAX_BYTES = 2 * 1024 * 1024;

type ClientState = Readonly<Record<string, string>>;

export type ClientStateReply =
  | { readonly requestId: string; readonly clientState: ClientState }
  | { readonly requestId: string; readonly unavailable: true };

/**
 * Collects the page's part of a company backup. Returns undefined for a malformed request, or if no organisation
 * manages this desktop. Only a page of the local workspace is read, even if the window has navigated since the request.
 */
export async function collectClientState(
  page: Pick<PageMessages, "run">,
  requestId: unknown,
  { localOrigin, isCompanyDesktop, isRemoteClient }: PageSwitches,
): Promise<ClientStateReply | undefined> {
  if (!isCompanyDesktop || isRemoteClient) return undefined;
  if (typeof requestId !== "string" || !/^[0-9a-f-]{36}$/.test(requestId)) return undefined;
  const keys = JSON.stringify(BACKUP_BROWSER_KEYS);
  const read = `location.origin === ${JSON.stringify(localOrigin ?? "")} &&
    JSON.stringify(Object.fromEntries(${keys}.map((key) => [key, localStorage.getItem(key) ?? undefined])))`;
  const text = await page.run(read).catch(ignored("reported as unavailable"));
  if (typeof text !== "string" || Buffer.byteLength(text) > MAX_BYTES) return { requestId, unavailable: true };
  return { requestId, clientState: JSON.parse(text) };
}
