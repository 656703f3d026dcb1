import { randomBytes } from "node:crypto";
import { z } from "zod";
import type { Outbox } from "../outbox/outbox";
import type { Platform } from "../platform";
import { sha256 } from "../records/sha256";
import { managesAccount, membershipsExcept } from "./memberships";
import { memberRole, type User, type Users } from "./users";

const LIFETIME_MS = 7 * 24 * 60 * 60 * 1000;

const invitationSchema = z.object({
  inviteId: z.string(),
  accountId: z.string(),
  ownerId: z.string(),
  accountName: z.string(),
  email: z.string(),
  role: memberRole,
  /**
   * The user who sent the invitation. If it is missing, as in records of earlier versions, the owner counts as the
   * sender.
   */
  invitedBy: z.string().optional(),
  /** SHA-256 of the secret in the mailed link. */
  digest: z.string(),
  expiresAt: z.string(),
});

export type Invitation = z.infer<typeof invitationSchema>;

/**
 * Open invitations to join an account. Used, cancelled and expired invitations are never returned, nor are those of a
 * sender who no longer manages the account. Otherwise, an admin could invite a second address of their own, and use it
 * to return after being removed.
 */
export interface Invitations {
  all(): Invitation[];
  byLink(secret: string): Invitation | undefined;
  /** Mails a new link, which replaces any earlier one for this address and account. */
  send(wanted: Omit<Invitation, "digest" | "expiresAt">): Invitation;
  cancel(invitation: Invitation): void;
  /** Marks the invitation as used and makes its account the user's current one. Creates the user if necessary. */
  accept(invitation: Invitation): Promise<User>;
}

export function openInvitations(
  { records, address }: Pick<Platform, "records" | "address">,
  users: Users,
  outbox: Outbox,
): Invitations {
  const invitations = records("invitations", invitationSchema);
  const listOpen = () =>
    invitations.values().filter(({ expiresAt, invitedBy, ownerId }) => {
      const sender = users.byId(invitedBy ?? ownerId);
      return sender !== undefined && managesAccount(sender, ownerId) && Date.parse(expiresAt) > Date.now();
    });
  const invitationId = ({ ownerId, email }: Pick<Invitation, "ownerId" | "email">) => `${ownerId}/${email}`;
  return {
    all: listOpen,
    byLink: (secret) => listOpen().find(({ digest }) => digest === sha256(secret)),
    send(wanted) {
      const secret = randomBytes(24).toString("base64url");
      const expiresAt = new Date(Date.now() + LIFETIME_MS).toISOString();
      const invitation = { ...wanted, digest: sha256(secret), expiresAt };
      invitations.put(invitationId(invitation), invitation);
      outbox.send({
        to: wanted.email,
        subject: `Join ${wanted.accountName} on Orvane`,
        text: `You are invited to share the bots of ${wanted.accountName}. The link works once, for seven days.`,
        link: `${address}/invite/${secret}`,
        code: null,
      });
      return invitation;
    },
    cancel: (invitation) => void invitations.remove(invitationId(invitation)),
    async accept(invitation) {
      const { accountId, ownerId, accountName: name, email, role } = invitation;
      invitations.remove(invitationId(invitation));
      const user = users.byEmail(email) ?? (await users.add(email, null));
      const joined = { accountId, ownerId, name, role, joinedAt: new Date().toISOString() };
      users.setMemberships(user, [joined, ...membershipsExcept(user, ownerId)]);
      return user;
    },
  };
}
