import { vi } from "vitest";

/** What the platform answers: a value, a function of the request's body, or a status from 400 on as a refusal. */
type Answer = unknown | ((body: Record<string, unknown>) => unknown);

/** A platform for tests, in place of the network: a table of answers by "METHOD /path". */
export interface FakePlatform {
  readonly answers: Record<string, Answer>;
  /** What was asked, as "METHOD /path" with the body behind it. */
  readonly requests: string[];
}

export function startFakePlatform(answers: Record<string, Answer>): FakePlatform {
  const platform: FakePlatform = { answers: { ...answers }, requests: [] };
  vi.stubGlobal("fetch", async (url: string, { method = "GET", body }: RequestInit = {}) => {
    const place = `${method} ${url.replace(/^.*?\/v1/, "")}`;
    platform.requests.push(typeof body === "string" ? `${place} ${body}` : place);
    const answer = platform.answers[place] ?? 404;
    const value = typeof answer === "function" ? await answer(JSON.parse(String(body ?? "{}"))) : answer;
    const isRefusal = typeof value === "number";
    return Response.json(isRefusal ? { message: `Refused: ${value}` } : value, { status: isRefusal ? value : 200 });
  });
  return platform;
}
