import { fetchLocalApi } from "@/lib/local-api/local-api";

export interface CardRequest {
  readonly botId: string;
  readonly threadId: string;
  readonly messageId: string;
}

interface CardResponse {
  /** Set in the response to "authorize": the page on which the user signs in. */
  readonly url?: string;
  /** Set in the response to "status": whether the app is connected. */
  readonly connected?: boolean;
}

/**
 * Sends a request about a card. The response does not update the card: its new state arrives with the thread's
 * messages.
 */
export function requestForCard(
  kind: "connector" | "secret",
  { botId, threadId, messageId }: CardRequest,
  name: string,
): Promise<CardResponse> {
  const path = `/api/bots/${encodeURIComponent(botId)}/${kind}-cards/${encodeURIComponent(messageId)}/${name}`;
  if (name === "status") return fetchLocalApi(`${path}?threadId=${encodeURIComponent(threadId)}`);
  return fetchLocalApi(path, { method: "POST", json: { threadId } });
}
