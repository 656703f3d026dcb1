import { randomBytes, scrypt, timingSafeEqual } from "node:crypto";
import { promisify } from "node:util";
import { z } from "zod";
import type { OpenCollection } from "../records/collection";

/**
 * The address of a new user. Its length is limited because sign-in codes are stored for any address, even if it has no
 * user.
 */
export const newEmail = z.email().max(254);

export const memberRole = z.enum(["member", "admin"]);

const membershipSchema = z.object({
  accountId: z.string(),
  ownerId: z.string(),
  name: z.string(),
  role: memberRole,
  joinedAt: z.string(),
});

/** A user's membership in an account that another user owns. */
export type Membership = z.infer<typeof membershipSchema>;

const userSchema = z.object({
  userId: z.string(),
  email: z.string(),
  /** Salt and derived key, both in hex; null for a user who signs in only with emailed codes. */
  password: z.object({ salt: z.string(), key: z.string() }).nullable(),
  account: z.object({ account_id: z.string(), name: z.string(), role: z.string() }),
  /** The accounts that the user has joined, the latest first. */
  memberships: z.array(membershipSchema).optional(),
  createdAt: z.string(),
});

export type User = z.infer<typeof userSchema>;

const deriveKey = promisify(scrypt) as (password: string, salt: Buffer, length: number) => Promise<Buffer>;

export interface Users {
  all(): User[];
  setMemberships(user: User, memberships: Membership[]): void;
  byId(userId: string): User | undefined;
  byEmail(email: string): User | undefined;
  /** Creates an account. Throws if the email address already has one. */
  add(email: string, password: string | null): Promise<User>;
  verifyPassword(user: User, password: string): Promise<boolean>;
}

export function openUsers(records: OpenCollection): Users {
  const users = records("people", userSchema);
  const byEmail = (email: string) => users.values().find((user) => user.email === email.trim().toLowerCase());
  return {
    all: () => users.values(),
    setMemberships: (user, memberships) => users.put(user.userId, { ...user, memberships }),
    byId: (userId) => users.get(userId),
    byEmail,
    async add(address, password) {
      const email = address.trim().toLowerCase();
      const hashed = password === null ? null : await hashPassword(password);
      if (byEmail(email)) throw new Error("That address has an account already");
      const name = email.split("@")[0] ?? email;
      const user: User = {
        userId: crypto.randomUUID(),
        email,
        password: hashed,
        account: { account_id: crypto.randomUUID(), name, role: "owner" },
        createdAt: new Date().toISOString(),
      };
      users.put(user.userId, user);
      return user;
    },
    async verifyPassword(user, password) {
      if (!user.password) return false;
      const key = await deriveKey(password, Buffer.from(user.password.salt, "hex"), 32);
      return timingSafeEqual(key, Buffer.from(user.password.key, "hex"));
    },
  };
}

async function hashPassword(password: string): Promise<{ salt: string; key: string }> {
  const salt = randomBytes(16);
  const key = await deriveKey(password, salt, 32);
  return { salt: salt.toString("hex"), key: key.toString("hex") };
}
