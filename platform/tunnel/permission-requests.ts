import { randomUUID } from "node:crypto";
import type { MessageToWorker, TunnelPermissionRequest } from "@shared/this-pc/tunnel-protocol";
import { isSameValue } from "@shared/values/same-value";
import type { Permission, Tunnels } from "./tunnels";

interface OpenRequest {
  readonly tunnelId: string;
  readonly request: TunnelPermissionRequest;
  /** The calls that wait for the decision. */
  readonly waiting: Set<(isAllowed: boolean) => void>;
}

/** What bots ask of the users of paired computers, until the user decides. */
export interface PermissionRequests {
  /** Asks on the computer itself, or joins the same question. Rejects when the signal aborts. */
  ask(tunnelId: string, wanted: Omit<TunnelPermissionRequest, "requestId">, signal: AbortSignal): Promise<boolean>;
  /** Sends a computer the questions that bots still wait for, since it forgets them when its page reloads. */
  resend(tunnelId: string): void;
  /** Returns undefined unless this request asks this user and is undecided. */
  find(requestId: string, userId: string): TunnelPermissionRequest | undefined;
  /** Grants what the user allowed; without it, the request is denied. */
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
          asked.tunnelId === tunnelId && isSameValue(request, wanted),
      );
      const asked = known ?? { tunnelId, request: { requestId: randomUUID(), ...wanted }, waiting: new Set() };
      open.set(asked.request.requestId, asked);
      if (asked.waiting.size === 0) sendRequest(asked);
      return new Promise((resolve, reject) => {
        // The question stays open: the user may still decide it for the next time.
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
