import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { getRequestListener } from "@hono/node-server";
import { pictureSize } from "@shared/values/picture-size";
import { Hono } from "hono";
import { z } from "zod";
import type { Environment, Machine } from "../computer/machine/machine";
import { jsonBody } from "../server/json-body";
import { limitBody } from "../server/limit-bodies";

const MODEL = "orvane/no-vision";
/** The maximum size of a request body, which is much larger than any screenshot. */
const BODY_BYTES_MAX = 32 * 1024 * 1024;

const completionRequest = z.object({
  messages: z.array(
    z.looseObject({
      content: z.union([
        z.string(),
        z.array(z.looseObject({ type: z.string(), image_url: z.object({ url: z.string() }).optional() })),
      ]),
    }),
  ),
});

/**
 * Serves the stand-in for the platform's model gateway to the programs of one computer. Resolves to the environment
 * variables with its address and key.
 */
export async function openModelGateway(machine: Machine): Promise<Environment> {
  const connections = await machine.listen();
  const http = createServer(getRequestListener(gatewayRoutes().fetch, { overrideGlobalObjects: false }));
  connections.on("connection", (socket) => http.emit("connection", socket));
  const { port } = connections.address() as AddressInfo;
  return { ZENDREL_LLM_PROXY_URL: `http://127.0.0.1:${port}` };
}

function gatewayRoutes(): Hono {
  return new Hono().post("/chat/completions", limitBody(BODY_BYTES_MAX), jsonBody(completionRequest), (context) => {
    const parts = context.req
      .valid("json")
      .messages.flatMap(({ content }) => (typeof content === "string" ? [] : content));
    const pictures = parts.flatMap(({ image_url: picture }) => (picture ? [describePicture(picture.url)] : []));
    const content = `${pictures.join("\n") || "There is no picture."} This is a stand-in for a vision model: it can't see what a picture shows.`;
    return context.json({
      model: MODEL,
      choices: [{ index: 0, finish_reason: "stop", message: { role: "assistant", content } }],
    });
  });
}

function describePicture(address: string): string {
  const data = /^data:[\w/+.-]+;base64,(.*)$/s.exec(address)?.[1];
  const size = data && pictureSize(Buffer.from(data, "base64"));
  if (!size) return "The picture is neither PNG nor JPEG.";
  return `The picture is a ${size.mime === "image/png" ? "PNG" : "JPEG"} of ${size.width} × ${size.height} pixels.`;
}
