import { randomUUID } from "node:crypto";
import type { MessageToWorker, TunnelPermissionRequest } from "@shared/this-pc/tunnel-protocol";
import { isDeepEqual } from "@shared/values/deep-equal";
import type { Permission, Tunnels } from "./tunnels";

interface OpenRequest {
  readonly tunnelId: string;
  readonly request: TunnelPermissionRequest;
  /** Callbacks of the calls that are waiting for the decision. */
  readonly waiting: Set<(isAllowed: boolean) => void>;
}

/** Open permission requests of bots to the users of paired computers. */
export interface PermissionRequests {
  /** Asks the user on the computer. Joins an open request with the same content. Rejects when the signal aborts. */
  ask(tunnelId: string, wanted: Omit<TunnelPermissionRequest, "requestId">, signal: AbortSignal): Promise<boolean>;
  /** Sends a computer its open requests again, because it loses them when its page reloads. */
  resend(tunnelId: string): void;
  /** Returns an open request that is addressed to this user; otherwise undefined. */
  find(requestId: string, userId: string): TunnelPermissionRequest | undefined;
  /** Closes a request. Grants the permission `allowed`, or denies the request if that is undefined. */
  decide(request: TunnelPermissionRequest, allowed?: Permission): void;
}

export function openPermissionRequests(
  tunnels: Tunnels,
  send: (tunnelId: string, message: MessageToWorker) => void,
): PermissionRequests {
  const open = new Map<string, OpenRequest>();
  const sendRequest = ({ tunnelId, request }: OpenRequest) => send(tunnelId, { type: "permission-request", request });
  return {
    ask(tunnelId, wanted, signal) {
      const known = [...open.values()].find(
        ({ request: { requestId, ...request }, ...asked }) =>
          asked.tunnelId === tunnelId && isDeepEqual(request, wanted),
      );
      const asked = known ?? { tunnelId, request: { requestId: randomUUID(), ...wanted }, waiting: new Set() };
      open.set(asked.request.requestId, asked);
      if (asked.waiting.size === 0) sendRequest(asked);
      return new Promise((resolve, reject) => {
        // Keep the request open: the user may still decide it for later calls.
        const giveUp = () => {
          asked.waiting.delete(settle);
          reject(signal.reason);
        };
        const settle = (isAllowed: boolean) => {
          signal.removeEventListener("abort", giveUp);
          resolve(isAllowed);
        };
        signal.addEventListener("abort", giveUp, { once: true });
        asked.waiting.add(settle);
      });
    },
    resend(tunnelId) {
      for (const asked of open.values()) if (asked.tunnelId === tunnelId && asked.waiting.size > 0) sendRequest(asked);
    },
    find(requestId, userId) {
      const asked = open.get(requestId);
      return asked && tunnels.findOwn(asked.tunnelId, userId) ? asked.request : undefined;
    },
    decide({ requestId }, allowed) {
      const asked = open.get(requestId);
      if (!asked) return;
      open.delete(requestId);
      const tunnel = tunnels.find(asked.tunnelId);
      if (tunnel && allowed) tunnels.grant(tunnel, allowed);
      for (const settle of asked.waiting) settle(allowed !== undefined);
    },
  };
}
