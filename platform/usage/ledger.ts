import type { RuntimeMessageInfo } from "@shared/runtime/messages";
import { z } from "zod";
import type { OpenCollection } from "../records/collection";

const expenseSchema = z.object({
  /** The owner of the account that pays. */
  personId: z.string(),
  projectId: z.string(),
  projectName: z.string(),
  sessionId: z.string(),
  provider: z.string(),
  model: z.string(),
  /** US dollars. */
  cost: z.number(),
  hasFailed: z.boolean().optional(),
  /** Milliseconds since the epoch. */
  at: z.number(),
});

/** The cost of one bot reply. */
export type Expense = z.infer<typeof expenseSchema>;

/** The costs of all replies. Entries outlive their thread and bot. */
export interface Ledger {
  add(thread: Pick<Expense, "personId" | "projectId" | "projectName" | "sessionId">, reply: RuntimeMessageInfo): void;
  /** Oldest first. */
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
