import { gfm } from "micromark-extension-gfm";
import type { Extension } from "micromark-util-types";
import { addressDefinitions } from "./address-definitions";
import { emphasisWithoutSpaces } from "./emphasis-without-spaces";

// A single "~" often means "approximately", so it is not strikethrough.
const github = gfm({ singleTilde: false });

/** Disables HTML blocks. An unclosed tag or "<!--" would otherwise turn off Markdown for the rest of the message. */
const htmlIsText: Extension = { disable: { null: ["htmlFlow"] } };

/** The Markdown syntax for all texts of bots, wherever they are shown. */
export const githubSyntax = [github, emphasisWithoutSpaces(github.text), addressDefinitions, htmlIsText];
