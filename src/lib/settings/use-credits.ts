import { useEffect, useState } from "react";
import { z } from "zod";
import { LatestValue, useLatestValue } from "@/lib/loading/latest-value";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { pollEvery } from "@/lib/polling/poll-every";

const CREDITS_POLL_MS = 60_000;

const creditsSchema = z.object({
  /** The total balance in US dollars: the sum of the three kinds of credit. */
  total: z.number(),
  expiring: z.number().optional().catch(undefined),
  nonExpiring: z.number().optional().catch(undefined),
  daily: z.number().optional().catch(undefined),
  billingUrl: z.string().optional().catch(undefined),
});

export type BillingCredits = z.infer<typeof creditsSchema>;

/** Polls the credit balance. Undefined until loaded; a failed request keeps the last value. */
export function useCredits(): BillingCredits | undefined {
  const [credits] = useState(() => new LatestValue<BillingCredits>());
  useEffect(() => {
    const load = () => credits.load(async () => creditsSchema.parse(await fetchLocalApi("/api/billing/credits")));
    void load();
    const stopPolling = pollEvery(load, CREDITS_POLL_MS);
    window.addEventListener("focus", load);
    return () => {
      stopPolling();
      window.removeEventListener("focus", load);
    };
  }, [credits]);
  return useLatestValue(credits).value;
}
