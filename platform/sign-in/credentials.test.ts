import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { User, Users } from "../accounts/users";
import type { Outbox } from "../outbox/outbox";
import { OneTimeCodes } from "./codes";
import { openCredentials } from "./credentials";

vi.mock("node:timers/promises", () => ({ setTimeout: (ms: number) => new Promise((done) => setTimeout(done, ms)) }));
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test("one code or password a second can be guessed for an address, however many are asked at once", async () => {
  const email = "ada@example.com";
  const user = { email, password: {} } as User;
  const verifyPassword = vi.fn(async (_: User, password: string) => password === "right");
  const users = { byEmail: (address) => (address === email ? user : undefined), verifyPassword } as Partial<Users>;
  const codes = new OneTimeCodes({ send: () => {} } as Partial<Outbox> as Outbox);
  const redeem = vi.spyOn(codes, "redeem");
  const credentials = openCredentials(users as Users, codes);

  const outcomes: unknown[] = [];
  const recordOutcome = (outcome: unknown) => outcomes.push(outcome);
  for (let guess = 0; guess < 20; guess++) {
    codes.mailCode(email);
    credentials.userByCode(guess % 2 ? email : "ADA@example.com ", "wrong").then(recordOutcome, recordOutcome);
  }
  await vi.advanceTimersByTimeAsync(900);
  expect(redeem).toHaveBeenCalledTimes(1);
  expect(outcomes).toHaveLength(15);
  expect(outcomes[0]).toMatchObject({ status: 429 });
  await vi.advanceTimersByTimeAsync(4200);
  expect(redeem).toHaveBeenCalledTimes(5);

  credentials.userByPassword(email, "wrong").then(recordOutcome, recordOutcome);
  const signedIn = credentials.userByPassword(email, "right");
  await vi.advanceTimersByTimeAsync(900);
  expect(verifyPassword).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(200);
  expect(await signedIn).toBe(user);
});
