/** What each design agent gets on top of its own system prompt. */
export const DESIGN_AGENT_GUIDE = "";
