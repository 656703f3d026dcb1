import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { z } from "zod";
import { isEmailAddress } from "@/lib/session/email-address";
import { currentIdentity } from "@/lib/session/identity";
import type { PlatformAccount } from "@/lib/session/who-am-i";
import { cloudApi } from "../platform/cloud-api";
import { undefinedIfNotFound } from "../platform/not-found";
import { HttpError, jsonResponse } from "../router/responses";
import { registerDelete, registerGet, registerPatch, registerPost } from "../router/router";
import { refreshAutomations } from "../runtime/routines/automations";

/**
 * The platform's response to removing a member. `webhooks` is the number of active webhooks whose URLs that person may
 * know. If there are any, the UI offers to renew the URLs.
 */
const removalSchema = z.object({ webhooks: z.number().catch(0) }).catch({ webhooks: 0 });
const membersSchema = z.array(z.object({ user_id: z.string() }));

/** Routes for the members of the signed-in account and its invitations. */
export function registerMemberRoutes(): void {
  registerGet("/api/account/members", async () => {
    const account = await currentAccount();
    if (!account) throw new HttpError("Sign in to see your team", 401);
    const canManage = isAccountAdmin(account);
    const [members, invites] = await Promise.all([
      cloudApi.get(`${accountPath(account)}/members`),
      canManage ? cloudApi.get(`${accountPath(account)}/invites`) : [],
    ]);
    return jsonResponse({ account: { name: account.name, role: account.role, canManage }, members, invites });
  });

  registerPost("/api/account/invites", async ({ body }) => {
    const account = await requireManagedAccountPath("invite people");
    const fields = await body();
    const email = typeof fields.email === "string" ? fields.email.trim().toLowerCase() : "";
    if (!isEmailAddress(email)) throw new HttpError("Enter a valid email address");
    return jsonResponse(
      await cloudApi.post(`${account}/members`, { email, role: roleOf(fields) }).catch(throwBadRequest),
      201,
    );
  });

  registerDelete("/api/account/invites/:id", async ({ params }) => {
    const account = await requireManagedAccountPath("cancel invites");
    await undefinedIfNotFound(cloudApi.delete(`${account}/invites/${encodeURIComponent(params.id)}`)).catch(
      throwBadRequest,
    );
    return jsonResponse({ ok: true });
  });

  registerPost("/api/account/invites/:id/resend", async ({ params }) => {
    const account = await requireManagedAccountPath("resend invites");
    await cloudApi.post(`${account}/invites/${encodeURIComponent(params.id)}/resend`).catch(throwBadRequest);
    return jsonResponse({ ok: true });
  });

  registerPatch("/api/account/members/:userId", async ({ params, body }) => {
    const account = await requireManagedAccountPath("change roles");
    const role = roleOf(await body());
    await cloudApi.patch(`${account}/members/${encodeURIComponent(params.userId)}`, { role }).catch(throwBadRequest);
    return jsonResponse({ ok: true });
  });

  registerDelete("/api/account/members/:userId", async ({ params }) => {
    const account = await requireManagedAccountPath("remove people");
    const path = `${account}/members/${encodeURIComponent(params.userId)}`;
    try {
      const { webhooks } = removalSchema.parse(await cloudApi.delete(path));
      showChangedAutomations();
      // An admin who has left the team can't renew its URLs: the request would renew those of their own account.
      const isSelf = params.userId === currentIdentity()?.userId;
      return jsonResponse({ ok: true, webhooks: isSelf ? 0 : webhooks });
    } catch (error) {
      const members = membersSchema.parse(await cloudApi.get(`${account}/members`));
      if (members.some(({ user_id }) => user_id === params.userId)) throwBadRequest(error);
      showChangedAutomations();
      return jsonResponse({ ok: true, webhooks: 1 }); // the response was lost, so assume that there are webhooks
    }
  });

  registerPost("/api/account/webhooks/renew", async () => {
    const account = await requireManagedAccountPath("renew webhook addresses");
    await cloudApi.post(`${account}/webhooks/renew`).catch(throwBadRequest);
    showChangedAutomations();
    return jsonResponse({ ok: true });
  });
}

/** Updates open lists: a removed person's routines and webhooks are paused, and renewed webhooks have new URLs. */
function showChangedAutomations(): void {
  refreshAutomations().catch(ignored("the lists load again when they are opened"));
}

/**
 * Fetches the current account from the platform. The identity's copy was loaded at sign-in, and the user's role may
 * have changed since.
 */
async function currentAccount(): Promise<PlatformAccount | undefined> {
  if (!currentIdentity()) return undefined;
  const { accounts } = await cloudApi.get<{ accounts?: readonly PlatformAccount[] }>("/accounts/me");
  return accounts?.[0];
}

/** The platform path of the current account. Throws unless the user may manage it. */
async function requireManagedAccountPath(action: string): Promise<string> {
  const account = await currentAccount();
  if (!account || !isAccountAdmin(account)) throw new HttpError(`Only an owner or admin can ${action}`, 403);
  return accountPath(account);
}

function isAccountAdmin({ role }: PlatformAccount): boolean {
  return role === "owner" || role === "admin";
}

function accountPath({ account_id: id }: PlatformAccount): string {
  return `/accounts/${encodeURIComponent(id)}`;
}

function roleOf({ role }: Readonly<Record<string, unknown>>): string {
  return role === "admin" ? "admin" : "member";
}

function throwBadRequest(error: unknown): never {
  throw new HttpError(reasonOf(error));
}
