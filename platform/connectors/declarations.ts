import { COMPUTER_CONNECTOR_SLUG } from "@shared/this-pc/connector";
import { z } from "zod";
import type { Collection, OpenCollection } from "../records/collection";

const slug = z.string().regex(/^[a-z0-9_-]{1,64}$/);
const name = z.string().trim().min(1).max(200);

const mcpServer = z.object({
  slug,
  name,
  provider: z.literal("mcp"),
  url: z.url({ protocol: /^https?$/ }),
  transport: z.enum(["http", "sse"]).default("http"),
  /** HTTP headers. Their values are stored encrypted. */
  headers: z.record(z.string(), z.string()).default({}),
});

/** An app of the catalogue. Its accounts are stored as connections. */
const app = z.object({
  slug,
  name,
  provider: z.literal("pipedream"),
  app: z.string(),
  create_only: z.boolean().default(false),
});

/** The paired computers of the bot's users, by tunnel id. */
const computers = z.object({
  slug: z.literal(COMPUTER_CONNECTOR_SLUG),
  name,
  provider: z.literal("computer"),
  tunnel_ids: z.array(z.string()),
});

/** A connector that a client declares for a project. It replaces a declaration with the same slug. */
export const declarationSchema = z.discriminatedUnion("provider", [mcpServer, app, computers]);

export type Declaration = z.infer<typeof declarationSchema>;

const recordSchema = declarationSchema.and(z.object({ projectId: z.string() }));

/** Declared connectors; the id is `${projectId}/${slug}`. */
export type Declarations = Collection<z.infer<typeof recordSchema>>;

export function openDeclarations(records: OpenCollection): Declarations {
  return records("connectors", recordSchema);
}

/** Returns the tunnel ids of the paired computers that a bot's connector lists. */
export function findTunnelIds(declarations: Declarations, projectId: string): readonly string[] {
  const declaration = declarations.get(`${projectId}/${COMPUTER_CONNECTOR_SLUG}`);
  return declaration?.provider === "computer" ? declaration.tunnel_ids : [];
}
