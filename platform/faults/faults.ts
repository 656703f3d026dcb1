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
 * keeps the faults that were active when it came, but replacing them ends its delay.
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

  /** Calls the listener whenever the faults have been replaced, for as long as the platform runs. */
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
      context.env.incoming.destroy();
      return new Response(null, { status: 500 });
    }
    const refused = Object.keys(refuse).find((beginning) => path.startsWith(beginning));
    if (refused) return Response.json({ message: "Refused on purpose", code: "fault" }, { status: refuse[refused] });
    await next();
    if (lose.some((beginning) => path.startsWith(beginning))) await breakOff(context.env.incoming.socket);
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

/** Ends the connection within the response: if it ended before, a browser would silently repeat the request. */
function breakOff(socket: Socket): Promise<void> {
  return new Promise((resolve) => {
    socket.write("HTTP/1.1 200 OK\r\ncontent-length: 1\r\n\r\n", () => {
      socket.destroy();
      resolve();
    });
  });
}
