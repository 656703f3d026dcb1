import { isRecord } from "@shared/values/is-record";
import { z } from "zod";
import { readStored, writeStored } from "@/lib/storage/stored";
import type { StoredKey } from "@/lib/storage/stored-keys";
import { type ByApp, PORTAL_APPS, type PortalApp } from "../activity/portal-app";
import type { WindowOffset } from "./geometry";

/** The part of the desktop's state that is stored per bot. */
export interface LiveLayout {
  readonly offsets: ByApp<WindowOffset>;
  readonly maximized: PortalApp | null;
  /**
   * For each minimised app, the latest step at that time, or null if there was none. A newer step restores the window.
   */
  readonly minimized: ByApp<string | null>;
  readonly closed: ByApp<string | null>;
  readonly userApps: readonly PortalApp[];
}

const layoutKey = (botId: string): StoredKey => `orvane.live.layout.${botId}`;

const appSchema = z.enum(PORTAL_APPS);
const stepIdSchema = z.string().nullable();
/** The limits of a stored coordinate. No drag or resize can exceed them. */
const percentSchema = z.number().min(-200).max(200);
const sizeSchema = percentSchema.optional().catch(undefined);
const offsetSchema = z.object({ dx: percentSchema, dy: percentSchema, dw: sizeSchema, dh: sizeSchema });

/** Reads a bot's stored layout, and keeps the valid fields of a damaged record. */
export function readLayout(botId: string): LiveLayout {
  const stored = readStored(layoutKey(botId), z.record(z.string(), z.unknown()), {});
  const userApps: unknown[] = Array.isArray(stored.userApps) ? stored.userApps : [];
  return {
    offsets: parseByApp(stored.offsets, offsetSchema),
    maximized: appSchema.safeParse(stored.maximized).data ?? null,
    minimized: parseByApp(stored.minimized, stepIdSchema),
    closed: parseByApp(stored.closed, stepIdSchema),
    userApps: userApps.flatMap((app) => appSchema.safeParse(app).data ?? []),
  };
}

export function writeLayout(botId: string, layout: LiveLayout): void {
  writeStored(layoutKey(botId), layout);
}

function parseByApp<Value>(stored: unknown, schema: z.ZodType<Value>): ByApp<Value> {
  const valid: Partial<Record<PortalApp, Value>> = {};
  for (const app of PORTAL_APPS) {
    const entry = schema.safeParse(isRecord(stored) ? stored[app] : undefined);
    if (entry.success) valid[app] = entry.data;
  }
  return valid;
}
