import { ignored } from "@shared/errors/ignored";
import { statusOf } from "@shared/errors/status";
import { z } from "zod";
import { failureText } from "../platform/failure-text";
import { type Attempt, handleOnce } from "./attempts";
import { errorResponse, HttpError } from "./responses";

/** The parameter names in a route template, such as "id" for "/api/bots/:id". */
type ParamName<Template extends string> = string extends Template
  ? string
  : Template extends `${infer Segment}/${infer Rest}`
    ? ParamName<Segment> | ParamName<Rest>
    : Template extends `:${infer Name}`
      ? Name
      : Template extends "*"
        ? "rest"
        : never;

export interface RouteContext<Param extends string = string> {
  readonly request: Request;
  readonly url: URL;
  /** The decoded values of the template's named segments. */
  readonly params: Readonly<Record<Param, string>>;
  /**
   * The body parsed as a JSON object or array; `{}` for any other body. The result is cached, so repeated calls are
   * safe.
   */
  readonly body: () => Promise<Record<string, unknown>>;
  /** The attempt that this request belongs to, for a route that creates something in several steps. */
  readonly attempt: Attempt;
}

export type RouteHandler<Param extends string = string> = (
  context: RouteContext<Param>,
) => Response | Promise<Response>;

interface LocalRoute {
  readonly method: string;
  readonly template: string;
  readonly handler: RouteHandler;
  /** Compiled on first use: compiling all of them would delay the app's first frame. */
  compiled?: { readonly pattern: RegExp; readonly keys: readonly string[] };
}

/** The registered routes in order; the first match wins. */
const routes: LocalRoute[] = [];

let registerLater: (() => Promise<void>) | undefined;
let registeringLater: Promise<void> | undefined;

/**
 * Sets the function that registers the remaining routes. It runs on the first request that no route matches, or earlier
 * with `preloadLaterRoutes`.
 */
export function setLaterRoutes(register: () => Promise<void>): void {
  registerLater = register;
  registeringLater = undefined;
}

/** Loads the remaining routes in the background, so that the first request for one of them does not wait. */
export function preloadLaterRoutes(delayMs = 0): void {
  setTimeout(() => loadLaterRoutes().catch(ignored("the first request for one of them tries again")), delayMs);
}

/**
 * Registers a route. In the path template, ":name" matches one segment and a final "*" the rest of the path, as `rest`.
 */
export function registerRoute<Template extends string>(
  method: string,
  template: Template,
  handler: RouteHandler<ParamName<Template>>,
): void {
  // The cast is safe: the compiled pattern captures every parameter that the template names.
  routes.push({ method, template, handler: handler as RouteHandler });
}

export const registerGet = createRegisterFunction("GET");
export const registerPost = createRegisterFunction("POST");
export const registerPut = createRegisterFunction("PUT");
export const registerPatch = createRegisterFunction("PATCH");
export const registerDelete = createRegisterFunction("DELETE");

export function routeCount(): number {
  return routes.length;
}

/**
 * Runs the first matching route; undefined if none matches. Handler errors become error responses, so this never
 * throws.
 */
export async function dispatchLocalRoute(request: Request): Promise<Response | undefined> {
  const url = new URL(request.url);
  const method = request.method.toUpperCase();
  const label = `${method} ${url.pathname}`;
  try {
    const found = findRoute(method, url.pathname) ?? (await findLaterRoute(method, url.pathname));
    if (!found) return undefined;
    const { route, keys, match } = found;
    const params = Object.fromEntries(keys.map((key, index) => [key, decodeSegment(match[index + 1] ?? "")]));
    return await handleOnce(request, (attempt) =>
      Promise.resolve(route.handler({ request, url, params, body: bodyReader(request), attempt })),
    );
  } catch (error) {
    if (error instanceof HttpError) {
      console.warn(`[orvane backend] ${label} → ${error.status}: ${error.message}`);
      return errorResponse(error.message, error.status);
    }
    console.error(`[orvane backend] ${label} failed:`, error);
    // A schema error's message is JSON for developers, so replace it.
    const message = error instanceof z.ZodError ? "Orvane got data that it can't read" : failureText(error);
    return errorResponse(message, responseStatusOf(error));
  }
}

interface FoundRoute {
  readonly route: LocalRoute;
  readonly keys: readonly string[];
  readonly match: RegExpExecArray;
}

function findRoute(method: string, path: string): FoundRoute | undefined {
  for (const route of routes) {
    if (route.method !== method) continue;
    route.compiled ??= compileTemplate(route.template);
    const { pattern, keys } = route.compiled;
    const match = pattern.exec(path);
    if (match) return { route, keys, match };
  }
  return undefined;
}

async function findLaterRoute(method: string, path: string): Promise<FoundRoute | undefined> {
  if (!registerLater) return undefined;
  await loadLaterRoutes();
  return findRoute(method, path);
}

async function loadLaterRoutes(): Promise<void> {
  registeringLater ??= registerLater?.().catch((error) => {
    registeringLater = undefined;
    throw error;
  });
  await registeringLater;
}

function createRegisterFunction(method: string) {
  return <Template extends string>(template: Template, handler: RouteHandler<ParamName<Template>>): void =>
    registerRoute(method, template, handler);
}

function compileTemplate(template: string): { pattern: RegExp; keys: string[] } {
  const keys: string[] = [];
  const segments = template.split("/").map((segment) => {
    if (segment === "*") {
      keys.push("rest");
      return "(.*)";
    }
    if (segment.startsWith(":")) {
      keys.push(segment.slice(1));
      return "([^/]+)";
    }
    return segment.replace(/[.*+?^${}()|[\]\\]/g, "\\$&");
  });
  return { pattern: new RegExp(`^${segments.join("/")}/?$`), keys };
}

function decodeSegment(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    throw new HttpError(`The address holds a broken "%": ${text}`);
  }
}

function bodyReader(request: Request): () => Promise<Record<string, unknown>> {
  let reading: Promise<Record<string, unknown>> | undefined;
  return () => {
    reading ??= request
      .clone()
      .json()
      .then((body: unknown) => (typeof body === "object" && body !== null ? (body as Record<string, unknown>) : {}))
      .catch(ignored("each route validates what it needs", {}));
    return reading;
  };
}

function responseStatusOf(error: unknown): number {
  const status = statusOf(error) ?? 500;
  return status >= 400 && status <= 599 ? status : 500;
}
