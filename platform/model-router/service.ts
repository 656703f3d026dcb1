import { randomBytes } from "node:crypto";
import {
  DECISION_MODEL,
  decisionRequest,
  FAST_KEY_PREFIX,
  isFastKey,
  ROUTER_STAND_IN_PATH,
} from "@shared/this-pc/model-router";
import { Hono } from "hono";
import type { Service } from "../platform";
import { jsonBody } from "../server/json-body";
import { webPage } from "../web/page";
import { answerQuestions } from "./judge";

/** The price of each question in US dollars. */
const PRICE = 0.000_01;

/** A stand-in for OpenRouter. It accepts every key that has the right format. */
export function openModelRouter(): Service {
  const pages = new Hono().basePath(ROUTER_STAND_IN_PATH);

  pages.post("/v1/systemone", jsonBody(decisionRequest), (context) => {
    const key = context.req.header("authorization")?.replace(/^Bearer /, "") ?? "";
    if (!isFastKey(key) || key.includes("rejected")) return context.json({ error: { message: "No such key" } }, 401);
    if (key.includes("empty")) return context.json({ error: { message: "No credits are left" } }, 402);
    const request = context.req.valid("json");
    const cost = Object.keys(request.questions).length * PRICE;
    return context.json({ model: DECISION_MODEL, answers: answerQuestions(request), usage: { cost } });
  });

  pages.get("/keys", (context) => {
    const key = `${FAST_KEY_PREFIX}local-${randomBytes(16).toString("hex")}`;
    context.header("cache-control", "no-store");
    return context.html(
      webPage(
        "OpenRouter keys",
        `<h1>Keys</h1><p>This page is a stand-in for OpenRouter. It decides by comparing words and costs nothing.</p>
        <p>Use this key in Orvane:</p><p><code>${key}</code></p>`,
      ),
    );
  });

  pages.get("/credits", (context) =>
    context.html(
      webPage(
        "OpenRouter credits",
        "<h1>Credits</h1><p>This page is a stand-in for OpenRouter. Nothing can be bought here; create another key.</p>",
      ),
    ),
  );

  return { pages };
}
