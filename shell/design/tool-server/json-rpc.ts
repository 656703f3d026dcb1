import { isRecord } from "@shared/values/is-record";

type RpcParameters = Readonly<Record<string, unknown>>;

/** Calls a method. Returns undefined if there is no such method. */
export type RpcMethods = (method: string, parameters: RpcParameters) => Promise<unknown> | undefined;

const METHOD_NOT_FOUND = -32601;
const INVALID_REQUEST = -32600;

/**
 * Handles a JSON-RPC message or batch. Resolves to undefined if it contains only notifications, which get no response.
 */
export async function respondToRpc(body: unknown, methods: RpcMethods): Promise<unknown> {
  if (!Array.isArray(body)) return respondToMessage(body, methods);
  const responses = await Promise.all(body.map((message) => respondToMessage(message, methods)));
  const sent = responses.filter((response) => response !== undefined);
  return sent.length > 0 ? sent : undefined;
}

async function respondToMessage(message: unknown, methods: RpcMethods): Promise<unknown> {
  if (!isRecord(message) || typeof message.method !== "string") {
    return rpcError(null, INVALID_REQUEST, "Invalid request");
  }
  const { id, method, params } = message;
  if (id === undefined) return undefined;
  const result = methods(method, isRecord(params) ? params : {});
  if (!result) return rpcError(id, METHOD_NOT_FOUND, `Method not found: ${method}`);
  return { jsonrpc: "2.0", id, result: await result };
}

export function rpcError(id: unknown, code: number, message: string): object {
  return { jsonrpc: "2.0", id, error: { code, message } };
}
