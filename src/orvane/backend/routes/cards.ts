import { HttpError, jsonResponse } from "../router/responses";
import { type RouteHandler, registerPost } from "../router/router";
import { requireBot } from "../runtime/bots/registry";
import { patchRow } from "../runtime/turns/patch-row";

/** Routes that record the user's choice on cards that have no pending agent request. */
export function registerCardRoutes(): void {
  registerPost("/api/bots/:id/cards/:messageId", createCardHandler("card"));
  registerPost("/api/bots/:id/connector-cards/:messageId", createCardHandler("connector"));
  registerPost("/api/bots/:id/secret-cards/:messageId", createCardHandler("secret"));
}

function createCardHandler(field: "card" | "connector" | "secret"): RouteHandler<"id" | "messageId"> {
  return async ({ params, body }) => {
    const changes = await body();
    const message = patchRow(requireBot(params.id), params.messageId, (row) => {
      const held = Object.entries(row).find(([name]) => name === field)?.[1];
      if (!held && field === "card") return row;
      return Object.assign({ ...row }, { [field]: { ...held, ...changes } });
    });
    if (!message) throw new HttpError("No such card", 404);
    return jsonResponse({ message });
  };
}
