import type { Socket } from "node:net";
import type { Context, Next } from "hono";
import { z } from "zod";

/** Faults that a test can switch on. Paths are request path prefixes; services read further keys of their own. */
const faultsInForce = z.looseObject({
  delay: z.record(z.string(), z.number()).optional(),
  refuse: z.record(z.string(), z.number().int().min(400).max(599)).optional(),
  drop: z.array(z.string()).optional(),
  lose: z.array(z.string()).optional(),
});

export type FaultsInForce = z.infer<typeof faultsInForce>;

/**
 * The active faults. There are none unless the platform was started with `--faults` and a test has set some. A request
 * uses the faults that were active when it arrived, but a delay ends as soon as the faults are replaced.
 */
export class Faults {
  #inForce: FaultsInForce = {};
  readonly #delays = new Set<() => void>();
  readonly #listeners: (() => void)[] = [];

  get inForce(): FaultsInForce {
    return this.#inForce;
  }

  replace(wanted: unknown): FaultsInForce {
    this.#inForce = faultsInForce.parse(wanted);
    for (const end of [...this.#delays]) end();
    for (const listener of this.#listeners) listener();
    return this.#inForce;
  }

  /** Calls the listener whenever the faults are replaced. Listeners cannot be removed. */
  onChange(listener: () => void): void {
    this.#listeners.push(listener);
  }

  /** Middleware that applies the faults to a request; mount it before the routes. */
  readonly middleware = async (context: Context, next: Next): Promise<Response | undefined> => {
    const path = context.req.path;
    const { delay = {}, refuse = {}, drop = [], lose = [] } = this.#inForce;
    const delayed = Object.keys(delay).find((beginning) => path.startsWith(beginning));
    if (delayed) await this.#delay(delay[delayed] ?? 0);
    if (drop.some((beginning) => path.startsWith(beginning))) {
      context.env.incoming.socket.destroy();
      return new Response(null, { status: 500 });
    }
    const refused = Object.keys(refuse).find((beginning) => path.startsWith(beginning));
    if (refused) return Response.json({ message: "Refused on purpose", code: "fault" }, { status: refuse[refused] });
    await next();
    if (lose.some((beginning) => path.startsWith(beginning))) await cutResponse(context.env.incoming.socket);
    return undefined;
  };

  #delay(milliseconds: number): Promise<void> {
    return new Promise((resolve) => {
      const end = () => {
        clearTimeout(timer);
        this.#delays.delete(end);
        resolve();
      };
      const timer = setTimeout(end, milliseconds);
      this.#delays.add(end);
    });
  }
}

/**
 * Closes the connection in the middle of the response. Browsers silently repeat a request whose connection closes
 * before the response.
 */
function cutResponse(socket: Socket): Promise<void> {
  return new Promise((resolve) => {
    socket.write("HTTP/1.1 200 OK\r\ncontent-length: 1\r\n\r\n", () => {
      socket.destroy();
      resolve();
    });
  });
}
