import { setTimeout as wait } from "node:timers/promises";
import { HTTPException } from "hono/http-exception";
import type { User, Users } from "../accounts/users";
import { keyedQueue } from "../server/keyed-queue";
import type { OneTimeCodes } from "./codes";

const WRONG_ANSWER_DELAY_MS = 1000;
const WAITING_MAX = 5;

/**
 * Checks codes and passwords. Guesses for the same address are checked one at a time, and the response to a wrong one
 * is delayed. A limit of attempts per code would not be enough, because anybody can request new codes.
 */
export interface Credentials {
  /**
   * Returns the user if the code is right. New users are only created here, with `newPassword` if given, because only
   * an emailed code proves who owns the address.
   */
  userByCode(email: string, code: string, newPassword?: string): Promise<User | undefined>;
  userByPassword(email: string, password: string): Promise<User | undefined>;
}

export function openCredentials(users: Users, codes: OneTimeCodes): Credentials {
  const inTurn = keyedQueue();
  const waiting = new Map<string, number>();

  return {
    userByCode: (email, code, newPassword) =>
      checkThrottled(email, async () =>
        codes.redeem(email, code) ? (users.byEmail(email) ?? users.add(email, newPassword ?? null)) : undefined,
      ),
    userByPassword: (email, password) =>
      checkThrottled(email, async () => {
        const user = users.byEmail(email);
        return user && (await users.verifyPassword(user, password)) ? user : undefined;
      }),
  };

  async function checkThrottled(email: string, check: () => Promise<User | undefined>): Promise<User | undefined> {
    const address = email.trim().toLowerCase();
    const ahead = waiting.get(address) ?? 0;
    if (ahead >= WAITING_MAX) {
      throw new HTTPException(429, { message: "Too many attempts at once. Wait a few seconds and try again." });
    }
    waiting.set(address, ahead + 1);
    try {
      return await inTurn(address, async () => {
        const user = await check();
        if (!user) await wait(WRONG_ANSWER_DELAY_MS);
        return user;
      });
    } finally {
      const left = (waiting.get(address) ?? 1) - 1;
      if (left > 0) waiting.set(address, left);
      else waiting.delete(address);
    }
  }
}
