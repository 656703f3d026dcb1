import type { RuntimeMessageInfo } from "@shared/runtime/messages";
import { z } from "zod";
import type { OpenCollection } from "../records/collection";

const expenseSchema = z.object({
  /** The owner of the account that pays for the reply. */
  personId: z.string(),
  projectId: z.string(),
  projectName: z.string(),
  sessionId: z.string(),
  provider: z.string(),
  model: z.string(),
  /** The cost in US dollars. */
  cost: z.number(),
  hasFailed: z.boolean().optional(),
  /** The time of the reply in milliseconds since the epoch. */
  at: z.number(),
});

/** The cost of one bot reply. */
export type Expense = z.infer<typeof expenseSchema>;

/** The costs of all replies. Entries remain when their thread or bot is deleted. */
export interface Ledger {
  add(thread: Pick<Expense, "personId" | "projectId" | "projectName" | "sessionId">, reply: RuntimeMessageInfo): void;
  /** Returns the user's expenses, oldest first. */
  ofUser(personId: string): Expense[];
}

export function openLedger(records: OpenCollection): Ledger {
  const expenses = records("usage", expenseSchema);
  return {
    add(thread, { id, cost, providerID: provider = "", modelID: model = "", time, error }) {
      if (cost !== undefined)
        expenses.put(id, { ...thread, provider, model, cost, at: time.created, ...(error && { hasFailed: true }) });
    },
    ofUser: (personId) => expenses.values().filter((expense) => expense.personId === personId),
  };
}
