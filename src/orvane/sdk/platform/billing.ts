import { statusOf } from "@shared/errors/status";
import { QUIET, sdkRest } from "../rest/rest";
import { sessionCosts } from "./session-costs";

export interface AccountStateOptions {
  readonly skipCache?: boolean;
  readonly accountId?: string;
}

export interface TransactionFilter {
  readonly accountId?: string;
  readonly limit?: number;
  readonly offset?: number;
  readonly typeFilter?: string | readonly string[];
}

export interface UsageFilter {
  readonly start?: string;
  readonly end?: string;
  /** Groups the costs by "model", "provider" or "day". Other values are ignored. */
  readonly groupBy?: string;
  readonly accountId?: string;
}

export interface CheckoutSession {
  readonly accountId?: string;
  readonly tierKey: string;
  readonly successUrl: string;
  readonly cancelUrl: string;
  readonly commitmentType?: string;
  readonly locale?: string;
  readonly serverType?: string;
  readonly location?: string;
}

export interface CreditPurchase {
  readonly amount: number;
  readonly accountId?: string;
  readonly successUrl: string;
  readonly cancelUrl: string;
}

export interface AutoTopup {
  readonly accountId?: string;
  readonly enabled: boolean;
  readonly threshold?: number;
  readonly amount?: number;
}

/** The costs of using the platform, and how an account pays for them. */
export const billing = {
  /**
   * The account's plan and balance. If billing is disabled or the user is signed out, returns the state of an account
   * without a plan.
   */
  accountState: (options?: AccountStateOptions) => readAccountState("/billing/account-state", options),
  accountStateMinimal: (options?: AccountStateOptions) => readAccountState("/billing/account-state/minimal", options),
  transactions: ({ accountId, limit, offset, typeFilter }: TransactionFilter = {}) =>
    sdkRest.get("/billing/transactions", {
      query: {
        account_id: accountId,
        limit,
        offset,
        type_filter: typeof typeFilter === "string" ? typeFilter : typeFilter?.join(","),
      },
    }),
  transactionsSummary: ({ accountId, days }: { accountId?: string; days?: number } = {}) =>
    sdkRest.get("/billing/transactions/summary", { query: { account_id: accountId, days } }),
  creditBreakdown: () => sdkRest.get("/billing/credit-breakdown"),
  usageHistory: (days?: number) => sdkRest.get("/billing/usage-history", { query: { days } }),
  usageRollup: ({ start, end, groupBy = "", accountId }: UsageFilter = {}) =>
    sdkRest.get("/usage", {
      query: {
        start,
        end,
        group_by: ["model", "provider", "day"].includes(groupBy) ? groupBy : undefined,
        account_id: accountId,
      },
    }),
  tierConfigurations: () => sdkRest.get("/billing/tier-configurations"),

  sessionCosts,

  checkout: {
    createSession: (session: CheckoutSession) =>
      sdkRest.post(
        "/billing/create-checkout-session",
        {
          account_id: session.accountId,
          tier_key: session.tierKey,
          success_url: session.successUrl,
          cancel_url: session.cancelUrl,
          commitment_type: session.commitmentType,
          locale: session.locale,
          server_type: session.serverType,
          location: session.location,
        },
        { failure: "Failed to create checkout session" },
      ),
    confirmSession: (session: string, accountId?: string) =>
      sdkRest.post(
        "/billing/confirm-checkout-session",
        { account_id: accountId, session_id: session },
        { failure: "Failed to confirm checkout session" },
      ),
  },

  subscription: {
    createPortalSession: (returnUrl: string, accountId?: string) =>
      sdkRest.post(
        "/billing/create-portal-session",
        { account_id: accountId, return_url: returnUrl },
        { failure: "Failed to create portal session" },
      ),
    cancel: (feedback?: string, accountId?: string) =>
      sdkRest.post(
        "/billing/cancel-subscription",
        { account_id: accountId, feedback },
        { failure: "Failed to cancel subscription" },
      ),
    reactivate: (accountId?: string) =>
      sdkRest.post(
        "/billing/reactivate-subscription",
        { account_id: accountId },
        { failure: "Failed to reactivate subscription" },
      ),
    scheduleDowngrade: (targetTierKey: string, commitmentType?: string, accountId?: string) =>
      sdkRest.post(
        "/billing/schedule-downgrade",
        { account_id: accountId, target_tier_key: targetTierKey, commitment_type: commitmentType },
        { failure: "Failed to schedule downgrade" },
      ),
    cancelScheduledChange: (accountId?: string) =>
      sdkRest.post(
        "/billing/cancel-scheduled-change",
        { account_id: accountId },
        { failure: "Failed to cancel scheduled change" },
      ),
    prorationPreview: (newPriceId: string, accountId?: string) =>
      sdkRest.get("/billing/proration-preview", {
        query: { new_price_id: newPriceId, account_id: accountId },
        failure: "Failed to load proration preview",
      }),
  },

  credits: {
    purchase: ({ amount, accountId, successUrl, cancelUrl }: CreditPurchase) =>
      sdkRest.post(
        "/billing/purchase-credits",
        { amount, account_id: accountId, success_url: successUrl, cancel_url: cancelUrl },
        { failure: "Failed to purchase credits" },
      ),
    autoTopupSettings: (accountId?: string) =>
      sdkRest.get("/billing/auto-topup/settings", {
        query: { account_id: accountId },
        failure: "Failed to load auto-topup settings",
      }),
    configureAutoTopup: ({ accountId, ...settings }: AutoTopup) =>
      sdkRest.post(
        "/billing/auto-topup/configure",
        { account_id: accountId, ...settings },
        { failure: "Failed to configure auto-topup" },
      ),
  },
};

async function readAccountState(path: string, { skipCache, accountId }: AccountStateOptions = {}): Promise<unknown> {
  try {
    const query = { skip_cache: skipCache ? "true" : undefined, account_id: accountId };
    return await sdkRest.get(path, { ...QUIET, query });
  } catch (error) {
    const status = statusOf(error);
    const isOff = status === 404 && error instanceof Error && /billing is not enabled/i.test(error.message);
    if (status !== 401 && !isOff) throw error;
    return accountStateWithoutBilling();
  }
}

function accountStateWithoutBilling(): object {
  const noLimit = { current_count: 0, limit: 0, can_create: false, tier_name: "none" };
  return {
    credits: { total: 0, daily: 0, monthly: 0, extra: 0, can_run: false, daily_refresh: null },
    subscription: {
      tier_key: "none",
      tier_display_name: "No Plan",
      status: "no_subscription",
      billing_period: null,
      provider: "stripe",
      subscription_id: null,
      has_active_subscription: false,
      is_admin_granted: false,
      admin_grant_expires_at: null,
      current_period_end: null,
      cancel_at_period_end: false,
      is_cancelled: false,
      cancellation_effective_date: null,
      has_scheduled_change: false,
      scheduled_change: null,
      commitment: {
        has_commitment: false,
        can_cancel: true,
        commitment_type: null,
        months_remaining: null,
        commitment_end_date: null,
      },
      can_purchase_credits: false,
      admin_plan_display_name: null,
      monthly_credit_override: null,
      effective_monthly_credits: 0,
    },
    models: [],
    limits: {
      concurrent_runs: { running_count: 0, limit: 0, can_start: false, tier_name: "none" },
      ai_worker_count: { ...noLimit },
      custom_mcp_count: { ...noLimit },
    },
    tier: { name: "none", display_name: "No Plan", monthly_credits: 0, can_purchase_credits: false },
  };
}
