import { cloudApi } from "../../platform/cloud-api";
import { undefinedIfNotFound } from "../../platform/not-found";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { connectorsPath } from "./connector-records";
import { PROJECT_ACCOUNT } from "./inventory";

const CONNECTION_ID = /^[0-9a-f-]{36}$/;

/**
 * Removes an app's account. If the account id does not name its project, the projects of all given bots are tried.
 * Throws if a project rejected the request and none removed the account. An account that no project has counts as
 * removed.
 */
export async function revokeAccount(bots: readonly BotRecord[], slug: string, accountId: string): Promise<void> {
  const results = await Promise.allSettled(startRevocations(bots.map(botIdOf), slug, accountId).map(falseIfNotFound));
  if (results.some((result) => result.status === "fulfilled" && result.value)) return;
  const refused = results.find((result) => result.status === "rejected");
  if (refused) throw refused.reason;
}

function startRevocations(projectIds: readonly string[], slug: string, accountId: string): Promise<unknown>[] {
  const deleteCredential = (projectId: string) =>
    cloudApi.delete(`${connectorsPath(projectId)}/connectors/${encodeURIComponent(slug)}/credential`);
  if (accountId.startsWith(PROJECT_ACCOUNT)) return [deleteCredential(accountId.slice(PROJECT_ACCOUNT.length))];
  if (!CONNECTION_ID.test(accountId)) return projectIds.map(deleteCredential);
  return projectIds.map((projectId) =>
    cloudApi.put(`/projects/${encodeURIComponent(projectId)}/connections/${accountId}/revoke`),
  );
}

/** Resolves to whether the project had the account. */
async function falseIfNotFound(request: Promise<unknown>): Promise<boolean> {
  return (await undefinedIfNotFound(request.then(() => true))) ?? false;
}
