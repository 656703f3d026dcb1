import { useEffect, useState } from "react";
import { z } from "zod";
import { createResponseOrder } from "@/lib/loading/response-order";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { pollEvery } from "@/lib/polling/poll-every";

const CREDITS_POLL_MS = 60_000;

const creditsSchema = z.object({
  /** In US dollars, like the three kinds of credit that it sums. */
  total: z.number(),
  expiring: z.number().optional().catch(undefined),
  nonExpiring: z.number().optional().catch(undefined),
  daily: z.number().optional().catch(undefined),
  billingUrl: z.string().optional().catch(undefined),
});

export type BillingCredits = z.infer<typeof creditsSchema>;

/** Polls the credit balance. Undefined until loaded; a failed request keeps the last value. */
export function useCredits(): BillingCredits | undefined {
  const [credits, setCredits] = useState<BillingCredits>();
  useEffect(() => {
    const order = createResponseOrder();
    const load = async () => {
      const isCurrent = order.begin();
      const response = await fetchLocalApi("/api/billing/credits").catch(() => undefined);
      const read = creditsSchema.safeParse(response).data;
      if (read && isCurrent()) setCredits(read);
    };
    void load();
    const stopPolling = pollEvery(load, CREDITS_POLL_MS);
    window.addEventListener("focus", load);
    return () => {
      order.supersede();
      stopPolling();
      window.removeEventListener("focus", load);
    };
  }, []);
  return credits;
}
