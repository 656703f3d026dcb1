import { useEffect, useState } from "react";
import { z } from "zod";
import { fetchLocalApi } from "@/lib/local-api/local-api";

const ASK_AGAIN_MS = 60_000;

const creditsSchema = z.object({
  /** In US dollars, as all amounts. */
  total: z.number(),
  daily: z.number().optional().catch(undefined),
  billingUrl: z.string().optional().catch(undefined),
});

export type Credits = z.infer<typeof creditsSchema>;

/** What is left to spend; nothing until that is known. An answer that fails leaves the last one. */
export function useCredits(): Credits | undefined {
  const [credits, setCredits] = useState<Credits>();
  useEffect(() => {
    let isShown = true;
    const ask = async () => {
      const answer = await fetchLocalApi("/api/billing/credits").catch(() => undefined);
      const read = creditsSchema.safeParse(answer).data;
      if (read && isShown) setCredits(read);
    };
    void ask();
    const timer = setInterval(ask, ASK_AGAIN_MS);
    window.addEventListener("focus", ask);
    return () => {
      isShown = false;
      clearInterval(timer);
      window.removeEventListener("focus", ask);
    };
  }, []);
  return credits;
}
