export type Route =
  | { readonly screen: "home" | "settings" }
  /** The screen for a new chat in a project. */
  | { readonly screen: "project"; readonly workspaceId: string }
  | { readonly screen: "chat"; readonly agentId: string }
  | { readonly screen: "thread"; readonly project: string; readonly session: string };

export function parseRoute({ pathname, search }: Pick<URL, "pathname" | "search">): Route {
  const [, first, second, third, id] = pathname.split("/");
  if (first === "settings") return { screen: "settings" };
  if (first === "cloud" && second && third) return { screen: "thread", project: second, session: third };
  if (first !== "h" || !id) return { screen: "home" };
  const agentId = third === "agent" ? id : new URLSearchParams(search).get("open");
  return agentId ? { screen: "chat", agentId } : { screen: "project", workspaceId: id };
}

export function routePath(route: Route, serverId: string): string {
  switch (route.screen) {
    case "home":
      return "/";
    case "settings":
      return "/settings";
    case "project":
      return `/h/${serverId}/workspace/${route.workspaceId}`;
    case "chat":
      return `/h/${serverId}/agent/${route.agentId}`;
    case "thread":
      return `/cloud/${route.project}/${route.session}`;
  }
}
