import { gfm } from "micromark-extension-gfm";
import { addressDefinitions } from "./address-definitions";
import { emphasisWithoutSpaces } from "./emphasis-without-spaces";

// A single "~" often means "approximately", so it is not strikethrough.
const github = gfm({ singleTilde: false });

/** The Markdown syntax for all texts of bots, wherever they are shown. */
export const githubSyntax = [github, emphasisWithoutSpaces(github.text), addressDefinitions];
