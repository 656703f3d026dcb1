import { reasonOf } from "@shared/problems/reason";
import { errorResponse, HttpError } from "./responses";

/** The names that a template gives to parts of the path. */
type ParamName<Template extends string> = string extends Template
  ? string
  : Template extends `${infer Segment}/${infer Rest}`
    ? ParamName<Segment> | ParamName<Rest>
    : Template extends `:${infer Name}`
      ? Name
      : Template extends "*"
        ? "rest"
        : never;

/** What a handler gets: the request, and what was read from it. */
export interface RouteContext<Param extends string = string> {
  readonly request: Request;
  readonly url: URL;
  /** The named segments of the path, decoded. */
  readonly params: Readonly<Record<Param, string>>;
  /** The body as a JSON object or list; an empty record for any other body. Read once, however often it is asked for. */
  readonly body: () => Promise<Record<string, unknown>>;
}

export type RouteHandler<Param extends string = string> = (
  context: RouteContext<Param>,
) => Response | Promise<Response>;

interface LocalRoute {
  readonly method: string;
  readonly pattern: RegExp;
  readonly keys: readonly string[];
  readonly handler: RouteHandler;
}

/** In the order of their registration: the first match answers. */
const routes: LocalRoute[] = [];

/** Adds a route. In a template, ":name" stands for one segment and "*" for the rest of the path, as `rest`. */
export function registerRoute<Template extends string>(
  method: string,
  template: Template,
  handler: RouteHandler<ParamName<Template>>,
): void {
  // The pattern of a template captures each of its names.
  routes.push({ method, ...compileTemplate(template), handler: handler as RouteHandler });
}

export const registerGet = registerFor("GET");
export const registerPost = registerFor("POST");
export const registerPut = registerFor("PUT");
export const registerPatch = registerFor("PATCH");
export const registerDelete = registerFor("DELETE");

export function routeCount(): number {
  return routes.length;
}

/** Lets the first matching route answer a request. Answers nothing when no route matches; never fails because one did. */
export async function dispatchLocalRoute(request: Request): Promise<Response | undefined> {
  const url = new URL(request.url);
  const method = request.method.toUpperCase();
  for (const route of routes) {
    const match = route.method === method ? route.pattern.exec(url.pathname) : null;
    if (match) return answer(route, match, request, url);
  }
  return undefined;
}

async function answer(route: LocalRoute, match: RegExpExecArray, request: Request, url: URL): Promise<Response> {
  const place = `${route.method} ${url.pathname}`;
  try {
    const params = Object.fromEntries(route.keys.map((key, index) => [key, decodeSegment(match[index + 1] ?? "")]));
    return await route.handler({ request, url, params, body: bodyReader(request) });
  } catch (problem) {
    if (problem instanceof HttpError) {
      console.warn(`[orvane backend] ${place} → ${problem.status}: ${problem.message}`);
      return errorResponse(problem.message, problem.status);
    }
    console.error(`[orvane backend] ${place} failed:`, problem);
    return errorResponse(reasonOf(problem), statusOf(problem));
  }
}

function registerFor(method: string) {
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
      .catch(() => ({}));
    return reading;
  };
}

function statusOf(problem: unknown): number {
  const status = typeof problem === "object" && problem !== null && "status" in problem ? problem.status : undefined;
  return typeof status === "number" && status >= 400 && status <= 599 ? status : 500;
}
