import { type Context, Hono } from "hono";
import { HTTPException } from "hono/http-exception";
import { z } from "zod";
import { jsonBody } from "../server/json-body";
import type { Invitation, Invitations } from "./invitations";
import { type AccountAccess, accountsOf, belongsToAccount, membershipsExcept } from "./memberships";
import type { SignedIn } from "./signed-in";
import { memberRole, type User, type Users } from "./users";

const newInvitation = z.object({
  email: z
    .string()
    .trim()
    .toLowerCase()
    .max(254)
    .regex(/^[^\s@]+@[^\s@]+\.[^\s@.]+$/),
  role: memberRole.default("member"),
});

/**
 * Routes for an account's people and invitations. `onRemoved` must end what a former member still runs in the account.
 * It returns the number of remaining webhooks whose addresses this person may know.
 */
export function memberRoutes(
  users: Users,
  invitations: Invitations,
  onRemoved: (userId: string, ownerId: string) => Promise<number>,
): Hono<SignedIn> {
  const routes = new Hono<SignedIn>();

  routes.get("/accounts/:accountId/members", (context) => {
    const { ownerId } = requireAccount(context);
    const members = users.all().flatMap((user) =>
      accountsOf(user)
        .filter((access) => access.ownerId === ownerId)
        .map(({ role, joinedAt }) => ({
          user_id: user.userId,
          email: user.email,
          joined_at: joinedAt,
          account_role: role,
        })),
    );
    return context.json(members.sort((one, other) => one.joined_at.localeCompare(other.joined_at)));
  });

  routes.post("/accounts/:accountId/members", jsonBody(newInvitation), (context) => {
    const { accountId, ownerId, name: accountName } = requireManagedAccount(context);
    const { email, role } = context.req.valid("json");
    const known = users.byEmail(email);
    if (known && belongsToAccount(known, ownerId))
      return context.json({ message: `${email} is already a member` }, 409);
    const invitation = invitations.send({
      inviteId: crypto.randomUUID(),
      accountId,
      ownerId,
      accountName,
      email,
      role,
      invitedBy: context.var.user.userId,
    });
    return context.json(describeInvitation(invitation), 201);
  });

  routes.patch("/accounts/:accountId/members/:userId", jsonBody(z.object({ role: memberRole })), (context) => {
    const { ownerId } = requireManagedAccount(context);
    const member = requireMember(context.req.param("userId"), ownerId);
    const { role } = context.req.valid("json");
    users.setMemberships(
      member,
      (member.memberships ?? []).map((joined) => (joined.ownerId === ownerId ? { ...joined, role } : joined)),
    );
    return context.json({});
  });

  routes.delete("/accounts/:accountId/members/:userId", async (context) => {
    return context.json({ webhooks: await remove(context.req.param("userId"), requireManagedAccount(context)) });
  });

  routes.post("/accounts/:accountId/leave", async (context) => {
    await remove(context.var.user.userId, requireAccount(context));
    return context.json({});
  });

  routes.get("/accounts/:accountId/invites", (context) => {
    const { ownerId } = requireManagedAccount(context);
    return context.json(
      invitations
        .all()
        .filter((invitation) => invitation.ownerId === ownerId)
        .map(describeInvitation),
    );
  });

  routes.delete("/accounts/:accountId/invites/:inviteId", (context) => {
    invitations.cancel(requireSentInvitation(context));
    return context.json({});
  });

  routes.post("/accounts/:accountId/invites/:inviteId/resend", (context) =>
    context.json(
      describeInvitation(invitations.send({ ...requireSentInvitation(context), invitedBy: context.var.user.userId })),
    ),
  );

  routes.get("/account-invites/:inviteId", (context) =>
    context.json(describeInvitation(requireReceivedInvitation(context))),
  );

  routes.post("/account-invites/:inviteId/accept", async (context) => {
    const invitation = requireReceivedInvitation(context);
    await invitations.accept(invitation);
    return context.json({ account_id: invitation.accountId });
  });

  routes.post("/account-invites/:inviteId/decline", (context) => {
    invitations.cancel(requireReceivedInvitation(context));
    return context.json({});
  });

  return routes;

  async function remove(userId: string, { ownerId }: AccountAccess): Promise<number> {
    const member = requireMember(userId, ownerId);
    users.setMemberships(member, membershipsExcept(member, ownerId));
    return onRemoved(userId, ownerId);
  }

  /** Returns a member whose role can be changed. Throws for the owner. */
  function requireMember(userId: string, ownerId: string): User {
    if (userId === ownerId)
      throw new HTTPException(403, { message: "The owner cannot be removed or given another role" });
    const member = users.byId(userId);
    if (!member || !belongsToAccount(member, ownerId))
      throw new HTTPException(404, { message: "There is no such member" });
    return member;
  }

  function requireSentInvitation(context: Context<SignedIn>): Invitation {
    const account = requireManagedAccount(context);
    return requireInvitation(context, ({ ownerId }) => ownerId === account.ownerId);
  }

  function requireReceivedInvitation(context: Context<SignedIn>): Invitation {
    return requireInvitation(context, ({ email }) => email === context.var.user.email);
  }

  function requireInvitation(context: Context<SignedIn>, isVisible: (invitation: Invitation) => boolean): Invitation {
    const found = invitations.all().find(({ inviteId }) => inviteId === context.req.param("inviteId"));
    if (!found || !isVisible(found)) throw new HTTPException(404, { message: "There is no such invitation" });
    return found;
  }
}

function requireAccount(context: Context<SignedIn>): AccountAccess {
  const account = accountsOf(context.var.user).find(({ accountId }) => accountId === context.req.param("accountId"));
  if (!account) throw new HTTPException(404, { message: "There is no such account" });
  return account;
}

/** Returns the account named in the path. Throws unless the user may manage it. */
export function requireManagedAccount(context: Context<SignedIn>): AccountAccess {
  const account = requireAccount(context);
  if (account.role === "member") throw new HTTPException(403, { message: "Only an owner or admin can do that" });
  return account;
}

function describeInvitation({ inviteId, accountId, accountName, email, role, expiresAt }: Invitation): object {
  return {
    invite_id: inviteId,
    account_id: accountId,
    account_name: accountName,
    email,
    initial_role: role,
    expires_at: expiresAt,
  };
}
