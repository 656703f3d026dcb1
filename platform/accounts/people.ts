import { randomBytes, scrypt, timingSafeEqual } from "node:crypto";
import { promisify } from "node:util";
import { z } from "zod";
import type { Platform } from "../platform";

const personSchema = z.object({
  userId: z.string(),
  email: z.string(),
  /** Salt and derived key, both in hex; null for a user who signs in only with e-mailed codes. */
  password: z.object({ salt: z.string(), key: z.string() }).nullable(),
  account: z.object({ account_id: z.string(), name: z.string(), role: z.string() }),
  createdAt: z.string(),
});

export type Person = z.infer<typeof personSchema>;

const deriveKey = promisify(scrypt) as (password: string, salt: Buffer, length: number) => Promise<Buffer>;

export interface People {
  byId(userId: string): Person | undefined;
  byEmail(email: string): Person | undefined;
  /** Creates an account. Throws if the e-mail address already has one. */
  add(email: string, password: string | null): Promise<Person>;
  passwordIsRight(person: Person, password: string): Promise<boolean>;
}

export function openPeople(records: Platform["records"]): People {
  const people = records("people", personSchema);
  const byEmail = (email: string) => people.values().find((person) => person.email === email.trim().toLowerCase());
  return {
    byId: (userId) => people.get(userId),
    byEmail,
    async add(address, password) {
      const email = address.trim().toLowerCase();
      const kept = password === null ? null : await keepPassword(password);
      if (byEmail(email)) throw new Error("That address has an account already");
      const name = email.split("@")[0] ?? email;
      const person: Person = {
        userId: crypto.randomUUID(),
        email,
        password: kept,
        account: { account_id: crypto.randomUUID(), name, role: "owner" },
        createdAt: new Date().toISOString(),
      };
      people.put(person.userId, person);
      return person;
    },
    async passwordIsRight(person, password) {
      if (!person.password) return false;
      const key = await deriveKey(password, Buffer.from(person.password.salt, "hex"), 32);
      return timingSafeEqual(key, Buffer.from(person.password.key, "hex"));
    },
  };
}

async function keepPassword(password: string): Promise<{ salt: string; key: string }> {
  const salt = randomBytes(16);
  const key = await deriveKey(password, salt, 32);
  return { salt: salt.toString("hex"), key: key.toString("hex") };
}
