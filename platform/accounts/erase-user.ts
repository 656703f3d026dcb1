import type { Service } from "../platform";
import type { Collection } from "../records/collection";
import { belongsToAccount, membershipsExcept } from "./memberships";
import type { Users } from "./users";

/** The fields that can contain the id or email address of a record's owner. The record's id can start with it too. */
const OWNER_FIELDS = ["userId", "ownerId", "personId", "projectId", "email", "to"];

/** Permanently deletes a user and the account that they own from all services and collections. */
export async function eraseUser(
  userId: string,
  users: Users,
  services: readonly Service[],
  collections: Iterable<Collection<unknown>>,
): Promise<void> {
  const erased = new Set<unknown>([userId, users.byId(userId)?.email ?? userId]);
  for (const service of services) for (const id of (await service.eraseUser?.(userId)) ?? []) erased.add(id);
  for (const service of services) service.removeReferences?.(erased);
  for (const member of users.all()) {
    if (belongsToAccount(member, userId)) users.setMemberships(member, membershipsExcept(member, userId));
  }
  for (const collection of collections) {
    collection.purge(
      (id, record) =>
        erased.has(id.split("/")[0]) ||
        Object.entries(record ?? {}).some(([field, value]) => OWNER_FIELDS.includes(field) && erased.has(value)),
    );
  }
}
