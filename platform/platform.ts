import type { IncomingMessage } from "node:http";
import type { Duplex } from "node:stream";
import type { Hono } from "hono";
import type { z } from "zod";
import type { AccessToken } from "./accounts/access-tokens";
import type { Person } from "./accounts/people";
import type { Authenticate } from "./accounts/signed-in";
import type { Faults } from "./faults/faults";
import type { Collection } from "./records/collection";

/** What the services of the local platform share. Each service is made once, from this. */
export interface Platform {
  /** The folder that holds everything of this platform; each service keeps to a folder or to collections of its own. */
  readonly folder: string;
  /** The platform's own address, `http://127.0.0.1:<port>`, without a slash at the end. */
  readonly address: string;
  /** The address of the app's page, which is another origin on the same port. */
  readonly pageAddress: string;
  readonly faults: Faults;
  /** For what cannot carry a bearer in a header, like sockets. */
  readonly authenticate: Authenticate;
  /** Opens a collection of records in the data folder; call it once for each name. */
  records<Value>(name: string, schema: z.ZodType<Value>): Collection<Value>;
}

/** The variables of a request that passed `signedIn`. */
export interface SignedIn {
  Variables: {
    person: Person;
    /** The personal access token that the request came with, if it was one. */
    token: AccessToken | undefined;
  };
}

/**
 * One service of the platform. `main.ts` lists them all and mounts what they offer; a service that needs another gets
 * it when it is made.
 */
export interface Service {
  /** Routes under `/v1` for signed-in people; `context.var.person` tells who asks. */
  readonly api?: Hono<SignedIn>;
  /** Routes under `/v1` that check the bearer themselves, with `authenticate`. */
  readonly openApi?: Hono;
  /** Answers requests to host names of the service's own, like `p3000-<id>.localhost`; nothing for other hosts. */
  readonly host?: (hostName: string) => ((request: Request) => Response | Promise<Response>) | undefined;
  /** Takes over a socket whose path or host is this service's, and answers whether it did. */
  readonly upgrade?: (request: IncomingMessage, socket: Duplex, head: Buffer) => boolean;
  /** Ends all that the service runs. */
  readonly stop?: () => Promise<void> | void;
}
