import type { RunPlace } from "./routine";

/** An endpoint that starts a bot task for each request. */
export interface Webhook {
  readonly id: string;
  readonly endpointId: string;
  readonly name: string;
  /** Empty if each request supplies its own prompt. */
  readonly prompt: string;
  readonly botId: string;
  readonly runOn: RunPlace;
  readonly enabled: boolean;
  /** While true, the webhook cannot be enabled: it is waiting for its first test request. */
  readonly verificationPending?: boolean;
  readonly verifiedAt?: number;
  readonly verificationSample?: { readonly preview: string };
  /** Empty or missing accepts every type. */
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
  /** The run that the request started. */
  readonly runId?: string;
}

/** Whether requests can reach the webhooks at all. */
export interface WebhookIngress {
  readonly available: boolean;
  readonly baseUrl: string;
  readonly error?: string;
}
