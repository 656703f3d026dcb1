import type { RuntimeMessageInfo } from "@shared/runtime/messages";
import { z } from "zod";
import type { Platform } from "../platform";

const expenseSchema = z.object({
  personId: z.string(),
  projectId: z.string(),
  projectName: z.string(),
  sessionId: z.string(),
  provider: z.string(),
  model: z.string(),
  /** US dollars. */
  cost: z.number(),
  /** Milliseconds. */
  at: z.number(),
});

/** What one reply of a bot has cost. */
export type Expense = z.infer<typeof expenseSchema>;

/** The costs of all replies. They stay when the thread or the bot has gone. */
export interface Ledger {
  add(thread: Pick<Expense, "personId" | "projectId" | "projectName" | "sessionId">, reply: RuntimeMessageInfo): void;
  /** The oldest first. */
  ofPerson(personId: string): Expense[];
}

export function openLedger(records: Platform["records"]): Ledger {
  const expenses = records("usage", expenseSchema);
  return {
    add(thread, { id, cost, providerID: provider = "", modelID: model = "", time }) {
      if (cost !== undefined) expenses.put(id, { ...thread, provider, model, cost, at: time.created });
    },
    ofPerson: (personId) => expenses.values().filter((expense) => expense.personId === personId),
  };
}
