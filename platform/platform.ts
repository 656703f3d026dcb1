import type { IncomingMessage } from "node:http";
import type { Duplex } from "node:stream";
import type { Hono } from "hono";
import type { Authenticate, SignedIn } from "./accounts/signed-in";
import type { Faults } from "./faults/faults";
import type { OpenCollection } from "./records/collection";

/** The dependencies shared by all services of the local platform. */
export interface Platform {
  /** The platform's data folder. Each service uses its own subfolder or collections. */
  readonly folder: string;
  /** The platform's origin, `http://127.0.0.1:<port>`, without a trailing slash. */
  readonly address: string;
  /** The origin of the app's page: another host name on the same port. */
  readonly pageAddress: string;
  readonly faults: Faults;
  /**
   * Resolves a bearer token to its user, for requests that cannot carry an Authorization header, such as WebSockets.
   */
  readonly authenticate: Authenticate;
  readonly records: OpenCollection;
}

/**
 * One service of the platform. `app.ts` creates all services, passes them their dependencies and mounts their routes.
 */
export interface Service {
  /** Routes under `/v1` for signed-in users; `context.var.user` is the caller. */
  readonly api?: Hono<SignedIn>;
  /** Routes under `/v1` that check the bearer token themselves, with `authenticate`. */
  readonly openApi?: Hono;
  /** Pages of the platform's web site, mounted at its root. */
  readonly pages?: Hono;
  /** Returns the handler for one of the service's own host names, like `p3000-<id>.localhost`; otherwise undefined. */
  readonly handlerForHost?: (hostName: string) => ((request: Request) => Response | Promise<Response>) | undefined;
  /** Takes over a socket upgrade whose path or host belongs to this service, and returns whether it did. */
  readonly upgrade?: (request: IncomingMessage, socket: Duplex, head: Buffer) => boolean;
  /** Stops everything that a user still runs in an account after they were removed from it. */
  readonly removeMember?: (userId: string, ownerId: string) => Promise<void>;
  /** Returns how many secret addresses of an account's bots may be known to a person who has left the account. */
  readonly countKnownAddresses?: (ownerId: string) => number;
  /** Deletes what a bot has in this service, after the bot was removed. */
  readonly eraseBot?: (projectId: string) => Promise<void> | void;
  /**
   * Deletes a user's data outside the collections, such as files. Returns the ids of everything else that was deleted
   * with it. All records that name the user or one of these ids are then purged (see `accounts/erase-user.ts`).
   */
  readonly eraseUser?: (userId: string) => Promise<readonly string[]>;
  /** Removes references to these erased ids from other users' records. */
  readonly removeReferences?: (erased: ReadonlySet<unknown>) => void;
  /** Stops everything that the service runs. */
  readonly stop?: () => Promise<void> | void;
}
