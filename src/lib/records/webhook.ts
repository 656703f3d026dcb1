import type { RunPlace } from "./routine";

/** An address that starts a task of a bot with every request it gets. */
export interface Webhook {
  readonly id: string;
  readonly endpointId: string;
  readonly name: string;
  /** Empty when each request brings its own task. */
  readonly prompt: string;
  readonly botId: string;
  readonly runOn: RunPlace;
  readonly enabled: boolean;
  /** It cannot be turned on before a first test request came. */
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

/** One request that a webhook got. */
export interface WebhookAttempt {
  readonly id: string;
  readonly webhookId: string;
  readonly receivedAt: number;
  readonly outcome: "accepted" | "captured" | "duplicate" | "ignored" | "rejected";
  readonly eventName?: string;
  readonly preview?: string;
  readonly reason?: string;
  /** The run that it started. */
  readonly runId?: string;
}

/** Whether requests can reach the webhooks at all. */
export interface WebhookIngress {
  readonly available: boolean;
  readonly baseUrl: string;
  readonly error?: string;
}
