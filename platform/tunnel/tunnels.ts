import { randomBytes, randomUUID } from "node:crypto";
import { tunnelCapability } from "@shared/this-pc/tunnel-protocol";
import { z } from "zod";
import type { OpenCollection } from "../records/collection";
import { sha256 } from "../records/sha256";

export const permissionSchema = z.discriminatedUnion("capability", [
  z.object({ capability: z.literal("filesystem"), scope: z.object({ paths: z.array(z.string().min(1)).min(1) }) }),
  z.object({ capability: z.literal("shell"), scope: z.object({ workingDir: z.string().min(1) }) }),
  z.object({ capability: z.literal("zoravar"), scope: z.object({}).default({}) }),
]);

/**
 * A permission for bots to use a computer. It applies to all threads; the worker additionally checks each thread's
 * folders.
 */
export type Permission = z.infer<typeof permissionSchema>;

const tunnelSchema = z.object({
  tunnelId: z.string(),
  ownerId: z.string(),
  name: z.string(),
  /** SHA-256 of the worker's token, which is returned once, at pairing, and never stored. */
  digest: z.string(),
  capabilities: z.array(tunnelCapability),
  permissions: z.array(permissionSchema),
  createdAt: z.string(),
});

/** A computer that its user has paired with the platform. */
export type Tunnel = z.infer<typeof tunnelSchema>;

export interface Tunnels {
  create(wanted: Pick<Tunnel, "ownerId" | "name" | "capabilities">): {
    readonly tunnel: Tunnel;
    readonly token: string;
  };
  find(tunnelId: string): Tunnel | undefined;
  /** Returns the tunnel if it belongs to the user. */
  findOwn(tunnelId: string, userId: string): Tunnel | undefined;
  /** Returns the tunnel if the token is valid for it. */
  signIn(tunnelId: string, token: string): Tunnel | undefined;
  setCapabilities(tunnel: Tunnel, capabilities: Tunnel["capabilities"]): Tunnel;
  grant(tunnel: Tunnel, permission: Permission): void;
}

export function openTunnels(records: OpenCollection): Tunnels {
  const tunnels = records("tunnels", tunnelSchema);
  const change = (tunnel: Tunnel, changes: Partial<Tunnel>) => {
    const changed = { ...tunnel, ...changes };
    tunnels.put(tunnel.tunnelId, changed);
    return changed;
  };
  return {
    create(wanted) {
      const token = randomBytes(32).toString("base64url");
      const tunnelId = randomUUID();
      const createdAt = new Date().toISOString();
      const tunnel = { ...wanted, tunnelId, digest: sha256(token), permissions: [], createdAt };
      tunnels.put(tunnelId, tunnel);
      return { tunnel, token };
    },
    find: (tunnelId) => tunnels.get(tunnelId),
    findOwn(tunnelId, userId) {
      const tunnel = tunnels.get(tunnelId);
      return tunnel?.ownerId === userId ? tunnel : undefined;
    },
    signIn(tunnelId, token) {
      const tunnel = tunnels.get(tunnelId);
      return tunnel?.digest === sha256(token) ? tunnel : undefined;
    },
    setCapabilities: (tunnel, capabilities) => change(tunnel, { capabilities }),
    grant(tunnel, permission) {
      const text = JSON.stringify(permission);
      if (tunnel.permissions.some((known) => JSON.stringify(known) === text)) return;
      change(tunnel, { permissions: [...tunnel.permissions, permission] });
    },
  };
}
