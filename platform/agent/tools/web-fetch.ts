import { z } from "zod";
import { readStart } from "../../server/read-start";
import type { WebFetcher } from "../web";
import { defineTool, type Tool } from "./tool";

const MAX_TEXT_LENGTH = 100_000;
const MAX_TARGETS = 40;
/** Without a time limit, a server that never finishes its response would block the thread's turn. */
const TIMEOUT_MS = 30_000;

export function createWebFetchTool(fetchUrl: WebFetcher): Tool {
  return defineTool("web_fetch", z.object({ url: z.string().min(1) }), async ({ url }, { computer, signal, allow }) => {
    const scheme = /^(?:localhost|127\.)/.test(url) ? "http" : "https";
    const whole = /^[a-z]+:\/\//i.test(url) ? url : `${scheme}://${url}`;
    if (!URL.canParse(whole)) throw new Error(`"${url}" is no web address`);
    const address = new URL(whole);
    await allow("webfetch", address.href);
    const timeout = AbortSignal.timeout(TIMEOUT_MS);
    const readPage = async () => {
      const response = await fetchUrl(address, computer, AbortSignal.any([signal, timeout]));
      const page = await readStart(response, MAX_TEXT_LENGTH);
      // After a timeout, the proxy for the computer's own ports returns a 502 response instead of rejecting.
      timeout.throwIfAborted();
      return { response, page };
    };
    const { response, page } = await readPage().catch((error) => {
      signal.throwIfAborted();
      const problem = timeout.aborted ? `took longer than ${TIMEOUT_MS / 1000} seconds` : "can't be reached";
      throw new Error(`${address.host} ${problem}`, { cause: error });
    });
    if (!response.ok) throw new Error(`${address.host} answered ${response.status}`);
    const type = response.headers.get("content-type") ?? "";
    if (!/^(?:text\/|application\/(?:json|xml|xhtml))|^$/.test(type))
      throw new Error(`${address.href} is no text (${type})`);
    const isHtml = /html/.test(type);
    const title = isHtml ? plainText(/<title[^<>]*>([^<]*)<\/title>/i.exec(page)?.[1] ?? "") : "";
    const text = isHtml ? plainText(page) : page;
    const targets = isHtml ? pageTargets(page) : [];
    return { output: JSON.stringify({ url: address.href, title: title || address.host, text, targets }, null, 2) };
  });
}

const INVISIBLE = /<!--.*?(?:-->|$)|<(head|script|style|template|noscript)\b.*?(?:<\/\1\s*>|$)/gis;
const CONTROL = /<(a|button)\b([^<>]*)>(.*?)(?:<\/\1\s*>|$)|<(input|textarea|select)\b([^<>]*)>/gis;
const ROLES: Readonly<Record<string, string>> = { a: "link", button: "button", select: "combobox" };

/** Returns the links, buttons and fields of a page that have an accessible name. */
function pageTargets(html: string): { role: string; name: string }[] {
  const controls = [...html.replace(INVISIBLE, "").matchAll(CONTROL)];
  const targets = controls.flatMap(([, element, elementAttributes, content = "", field = "", fieldAttributes = ""]) => {
    const attribute = (name: string) => attributeOf(elementAttributes ?? fieldAttributes, name);
    const type = attribute("type").toLowerCase();
    const isButton = /^(?:submit|button|reset)$/.test(type);
    const role = isButton ? "button" : (ROLES[(element ?? field).toLowerCase()] ?? "textbox");
    const names = [attribute("aria-label"), content, attribute(isButton ? "value" : "placeholder"), attribute("name")];
    const name = names.map(plainText).find(Boolean);
    return name && type !== "hidden" ? [{ role, name }] : [];
  });
  return targets.slice(0, MAX_TARGETS);
}

function attributeOf(attributes: string, name: string): string {
  const found = new RegExp(`\\s${name}=(?:"([^"]*)"|'([^']*)'|(\\S+))`, "i").exec(attributes);
  return found?.[1] ?? found?.[2] ?? found?.[3] ?? "";
}

const ENTITIES: Readonly<Record<string, string>> = { amp: "&", lt: "<", gt: ">", quot: '"', apos: "'", nbsp: " " };

/** Extracts the readable text from HTML. */
export function plainText(html: string): string {
  return html
    .replace(INVISIBLE, "")
    .replace(/\s+/g, " ")
    .replace(/<(?:\/(?:p|div|h\d|li|tr|ul|ol|table|section|article|header)|br|hr)\b[^<>]*>/gi, "\n")
    .replace(/<[^<>]*>/g, "")
    .replace(/&#(\d+);/g, (_, code) => String.fromCodePoint(Math.min(Number(code), 0x10ffff)))
    .replace(/&(\w+);/g, (whole, name) => ENTITIES[name] ?? whole)
    .replace(/(?<! ) *\n\s*/g, "\n")
    .trim();
}
