import { z } from "zod";

const accountSchema = z.object({
  /** Passed back unchanged to disconnect the account. */
  id: z.string(),
  status: z.string(),
  /** Shown in place of the id. */
  alias: z.string().optional(),
});

const stateSchema = z.object({
  connected: z.boolean(),
  /** The user has started to connect an account and has not finished. */
  pending: z.boolean().optional(),
  /** "ACTIVE", "INITIATED" or "not_connected"; "expired" and "failed" also occur, in any case. */
  status: z.string().optional(),
  accounts: z.array(accountSchema).readonly().optional(),
});

export type ConnectorAccount = Readonly<z.infer<typeof accountSchema>>;

/** What the app knows of one connected service, for one bot or for all bots together. */
export type ConnectorState = Readonly<z.infer<typeof stateSchema>>;

/** The states of services by slug, such as `gmail`. */
export type ConnectedServices = Readonly<Record<string, ConnectorState>>;

/** A service that can be connected. */
export interface ConnectorCatalogCard {
  readonly slug: string;
  readonly label: string;
  readonly blurb: string;
  /** The URL of an image. */
  readonly logo: string | null;
  /** The service needs no sign-in. */
  readonly noAuth?: boolean;
  readonly domain: string | null;
}

/** Returns undefined if the value, or any account in it, has the wrong shape. */
export function parseConnectorState(value: unknown): ConnectorState | undefined {
  return stateSchema.safeParse(value).data;
}
