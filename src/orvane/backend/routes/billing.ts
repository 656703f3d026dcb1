import { APP_CONFIG } from "@/lib/settings/app-config";
import { cloudApi } from "../platform/cloud-api";
import { jsonResponse } from "../router/responses";
import { registerGet, registerPost } from "../router/router";

interface CreditBreakdown {
  readonly total?: number;
  readonly expiring?: number;
  readonly non_expiring?: number;
  readonly daily?: number;
}

const CREDITS_CACHE_MS = 20_000;

/** Routes for credits and account deletion. */
export function registerBillingRoutes(): void {
  let credits: { readonly body: object; readonly at: number } | undefined;

  registerGet("/api/billing/credits", async () => {
    if (!credits || Date.now() - credits.at >= CREDITS_CACHE_MS) {
      const breakdown = await cloudApi.get<CreditBreakdown>("/billing/credit-breakdown");
      credits = { body: describeCredits(breakdown), at: Date.now() };
    }
    return jsonResponse(credits.body);
  });
  registerGet("/api/billing/account-state", async () =>
    jsonResponse(await cloudApi.get("/billing/account-state/minimal")),
  );
  registerGet("/api/account/deletion-status", async () => jsonResponse(await cloudApi.get("/account/deletion-status")));
  registerPost("/api/account/request-deletion", async () =>
    jsonResponse(await cloudApi.post("/account/request-deletion", { reason: "Requested in the Orvane iOS app" })),
  );
  registerPost("/api/account/cancel-deletion", async () =>
    jsonResponse(await cloudApi.post("/account/cancel-deletion")),
  );
}

function describeCredits(breakdown: CreditBreakdown): object {
  return {
    total: breakdown.total,
    expiring: breakdown.expiring,
    nonExpiring: breakdown.non_expiring,
    daily: breakdown.daily,
    billingUrl: `${APP_CONFIG.webUrl}/settings/billing`,
  };
}
