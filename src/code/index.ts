export { CodeModeLayer } from "./code-mode-layer";
export { OpenInCodeAppItem } from "./open-in-code-app";
