import type { Membership, User } from "./users";

/**
 * Every user owns exactly one account and may have joined others. Records name an account by its owner's user id. The
 * account joined last is the user's current one: it supplies their bots and pays for them.
 */
export interface AccountAccess extends Omit<Membership, "role"> {
  readonly role: Membership["role"] | "owner";
}

/** The user's accounts, the current one first. */
export function accountsOf({ userId, account, memberships = [], createdAt }: User): AccountAccess[] {
  const own = { accountId: account.account_id, ownerId: userId, name: account.name, joinedAt: createdAt };
  return [...memberships, { ...own, role: "owner" }];
}

export function currentOwnerId({ userId, memberships }: User): string {
  return memberships?.[0]?.ownerId ?? userId;
}

export function belongsToAccount({ userId, memberships = [] }: User, ownerId: string): boolean {
  return userId === ownerId || memberships.some((membership) => membership.ownerId === ownerId);
}

/** Whether the user may change the account's people: its owner and its admins. */
export function managesAccount(user: User, ownerId: string): boolean {
  return accountsOf(user).some((access) => access.ownerId === ownerId && access.role !== "member");
}

export function membershipsExcept({ memberships = [] }: User, ownerId: string): Membership[] {
  return memberships.filter((membership) => membership.ownerId !== ownerId);
}

export function describeAccount({ accountId, name, role }: AccountAccess): object {
  return { account_id: accountId, name, role };
}
