import anthropic from "@lobehub/icons-static-svg/icons/anthropic.svg?no-inline";
import antigravity from "@lobehub/icons-static-svg/icons/antigravity.svg?no-inline";
import azure from "@lobehub/icons-static-svg/icons/azure.svg?no-inline";
import bedrock from "@lobehub/icons-static-svg/icons/bedrock.svg?no-inline";
import claude from "@lobehub/icons-static-svg/icons/claude.svg?no-inline";
import cohere from "@lobehub/icons-static-svg/icons/cohere.svg?no-inline";
import cursor from "@lobehub/icons-static-svg/icons/cursor.svg?no-inline";
import deepseek from "@lobehub/icons-static-svg/icons/deepseek.svg?no-inline";
import gemini from "@lobehub/icons-static-svg/icons/gemini.svg?no-inline";
import hermesagent from "@lobehub/icons-static-svg/icons/hermesagent.svg?no-inline";
import kimi from "@lobehub/icons-static-svg/icons/kimi.svg?no-inline";
import meta from "@lobehub/icons-static-svg/icons/meta.svg?no-inline";
import mistral from "@lobehub/icons-static-svg/icons/mistral.svg?no-inline";
import moonshot from "@lobehub/icons-static-svg/icons/moonshot.svg?no-inline";
import openai from "@lobehub/icons-static-svg/icons/openai.svg?no-inline";
import opencode from "@lobehub/icons-static-svg/icons/opencode.svg?no-inline";
import openrouter from "@lobehub/icons-static-svg/icons/openrouter.svg?no-inline";
import pi from "@lobehub/icons-static-svg/icons/pi.svg?no-inline";
import qwen from "@lobehub/icons-static-svg/icons/qwen.svg?no-inline";
import xai from "@lobehub/icons-static-svg/icons/xai.svg?no-inline";

/** The logo URL of each engine kind. `no-inline` keeps the SVG files out of the bundle until one is shown. */
export const KIND_MARKS: ReadonlyMap<string, string> = new Map([
  ["grok", xai],
  ["grokAgent", xai],
  ["claudeAgent", claude],
  ["codex", openai],
  ["kimiAgent", kimi],
  ["cursorAgent", cursor],
  ["antigravityAgent", antigravity],
  ["opencodeGo", opencode],
  ["qwenAgent", qwen],
  ["hermesAgent", hermesagent],
  ["piAgent", pi],
]);

/** The URLs of the logos that the user can choose as an engine's icon, by preset id. */
export const PRESET_MARKS: ReadonlyMap<string, string> = new Map([
  ["openai", openai],
  ["anthropic", anthropic],
  ["google", gemini],
  ["azure", azure],
  ["aws", bedrock],
  ["xai", xai],
  ["deepseek", deepseek],
  ["meta", meta],
  ["mistral", mistral],
  ["qwen", qwen],
  ["moonshot", moonshot],
  ["cohere", cohere],
  ["openrouter", openrouter],
]);
