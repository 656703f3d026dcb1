/**
 * The bridge script of the code page. The shell runs it before the page's own scripts, and provides the connection in
 * `shell`.
 */
declare const shell: { readonly startArguments: readonly string[]; readonly invoke: unknown; readonly on: unknown };

const MODES_ARGUMENT = "--orvane-host-modes=";

const modeList = shell.startArguments.find((argument) => argument.startsWith(MODES_ARGUMENT)) ?? "";
const modes = modeList.slice(MODES_ARGUMENT.length).split(",").filter(Boolean);

Object.defineProperty(window, "orvaneHost", { value: Object.freeze({ invoke: shell.invoke, on: shell.on, modes }) });

export {};
