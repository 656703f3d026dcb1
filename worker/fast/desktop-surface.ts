import { setTimeout as wait } from "node:timers/promises";
import { z } from "zod";
import type { ToolCall, ToolContext } from "../tools/tool";
import type { FastControl, Surface } from "./surface";

/** How long to wait for an app's reaction before reading its controls again. */
const REACTION_MS = 250;

/** The part of the desktop tools' window description that fast mode uses. */
const windowControls = z.looseObject({
  title: z.string().catch(""),
  controls: z.array(
    z.looseObject({
      id: z.union([z.string(), z.number()]).transform(String),
      role: z.string().catch(""),
      name: z.string().catch(""),
      value: z.string().catch(""),
      enabled: z.boolean().catch(true),
    }),
  ),
});

/** Returns a window of an app, which is used through its accessible controls. */
export function desktopSurface(
  { callTool }: Pick<ToolContext, "callTool">,
  { thread, title, allowUserBrowser }: { thread: string; title: string; allowUserBrowser: boolean },
): Surface {
  let known: ReadonlySet<string> = new Set();
  let last: Readonly<Record<string, unknown>> = {};
  const call = (name: string, args: object, signal: AbortSignal) => {
    const toolCall: ToolCall = { thread, signal };
    return callTool(name, { ...args, ...(allowUserBrowser && { allowUserBrowser }) }, toolCall);
  };
  return {
    async observe(signal) {
      last = await call("get_accessibility_tree", { title }, signal);
      const seen = windowControls.parse(last);
      const controls = seen.controls.map(({ id, role, name, value, enabled }): FastControl => {
        const isPassword = /password|secure/i.test(role);
        return {
          ...{ ref: id, role: webRole(role), label: name, value: isPassword ? "" : value, isPassword },
          ...{ notes: enabled ? [] : ["disabled"], isRequired: false, submits: "" },
          isNew: known.size > 0 && !known.has(`${role} ${name}`),
        };
      });
      known = new Set(seen.controls.map(({ role, name }) => `${role} ${name}`));
      const text = controls.map(({ label, value }) => `${label} ${value}`.trim()).join("\n");
      return {
        place: seen.title || title,
        title: seen.title || title,
        text,
        controls: controls.filter(({ role }) => role),
      };
    },
    async perform({ action, control, text }, signal) {
      const isEntry = action === "fill" || action === "select";
      await call(
        isEntry ? "set_value" : "click_element",
        { id: control.ref, ...(isEntry && { value: text }), look: false },
        signal,
      );
      if (action === "press") await call("press_key", { key: text, look: false }, signal);
      await wait(REACTION_MS, undefined, { signal });
    },
    describe: () => last,
  };
}

/** Converts a control's role to the equivalent ARIA role; "" for text and containers, which cannot be operated. */
function webRole(role: string): string {
  const kinds: readonly [RegExp, string][] = [
    [/edit|text ?(?:field|area|box)|document/i, "textbox"],
    [/combo|pop ?up/i, "combobox"],
    [/check/i, "checkbox"],
    [/radio/i, "radio"],
    [/link/i, "link"],
    [/menu ?item/i, "menuitem"],
    [/tab ?item/i, "tab"],
    [/list ?item|data ?item|tree ?item|row/i, "option"],
    [/button/i, "button"],
  ];
  return kinds.find(([pattern]) => pattern.test(role))?.[1] ?? "";
}
