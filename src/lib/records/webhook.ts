import type { RunPlace } from "./routine";

/** An endpoint that starts a bot task for each request. */
export interface Webhook {
  readonly id: string;
  readonly endpointId: string;
  readonly name: string;
  /** The prompt for each request; empty if each request supplies its own. */
  readonly prompt: string;
  readonly botId: string;
  readonly runOn: RunPlace;
  readonly enabled: boolean;
  /** While true, the webhook is waiting for its first test request and cannot be enabled. */
  readonly verificationPending?: boolean;
  readonly verifiedAt?: number;
  readonly verificationSample?: { readonly preview: string };
  /** The accepted event types; empty or missing to accept every type. */
  readonly eventTypes?: readonly string[];
  readonly createdAt: number;
  readonly updatedAt: number;
  readonly lastReceivedAt?: number;
  readonly deliveryCount: number;
}

/** One request that a webhook received. */
export interface WebhookAttempt {
  readonly id: string;
  readonly webhookId: string;
  readonly receivedAt: number;
  readonly outcome: "accepted" | "captured" | "duplicate" | "ignored" | "rejected";
  readonly eventName?: string;
  readonly preview?: string;
  readonly reason?: string;
  /** The id of the run that the request started. */
  readonly runId?: string;
}

/** Whether requests from the internet can reach the webhooks, and at which base URL. */
export interface WebhookIngress {
  readonly available: boolean;
  readonly baseUrl: string;
  readonly error?: string;
}
