import { gfm } from "micromark-extension-gfm";
import { addressDefinitions } from "./address-definitions";
import { emphasisInCjk } from "./emphasis-in-cjk";

// A single "~" often means "approximately", so it is not strikethrough.
const github = gfm({ singleTilde: false });

/** The Markdown syntax for all texts of bots, wherever they are shown. */
export const githubSyntax = [github, emphasisInCjk(github.text), addressDefinitions];
