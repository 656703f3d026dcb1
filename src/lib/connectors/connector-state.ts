import { z } from "zod";

const accountSchema = z.object({
  /** The account's id. Send it back unchanged to disconnect the account. */
  id: z.string(),
  status: z.string(),
  /** The account's name, shown instead of the id. */
  alias: z.string().optional(),
});

const stateSchema = z.object({
  connected: z.boolean(),
  /** True if the user has started to connect an account and has not finished. */
  pending: z.boolean().optional(),
  /**
   * The connection's status: "ACTIVE", "INITIATED" or "not_connected"; "expired" and "failed" also occur, in any letter
   * case.
   */
  status: z.string().optional(),
  accounts: z.array(accountSchema).readonly().optional(),
});

export type ConnectorAccount = Readonly<z.infer<typeof accountSchema>>;

/** The connection of one service, for one bot or for all bots together. */
export type ConnectorState = Readonly<z.infer<typeof stateSchema>>;

/** The connections by service slug, such as `gmail`. */
export type ConnectedServices = Readonly<Record<string, ConnectorState>>;

/** A service that can be connected. */
export interface ConnectorCatalogCard {
  readonly slug: string;
  readonly label: string;
  readonly blurb: string;
  /** The URL of the service's logo. */
  readonly logo: string | null;
  /** Whether the service works without a sign-in. */
  readonly noAuth?: boolean;
  readonly domain: string | null;
}

/** Validates the state of a connection. Returns undefined if the value, or any account in it, has the wrong shape. */
export function parseConnectorState(value: unknown): ConnectorState | undefined {
  return stateSchema.safeParse(value).data;
}
