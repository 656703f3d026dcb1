import type { BotOverview, SoulDocument, SystemPromptPreview } from "@/lib/records/bot-profile";
import { withoutMarkerLines } from "@/lib/soul/marked-block";
import { sha256Hex, utf8ByteLength } from "@/lib/text/utf8";
import type { AgentConfig, Grant } from "../bots/agent";
import type { BotAgent, BotRecord } from "../bots/bot-record";
import { firstValidTime } from "../bots/platform-records";
import { visibleAgentName } from "../display-text/agent-names";
import { modelDisplayName } from "../display-text/model-names";
import { hasRoutines } from "../routines/automations";
import { serializeBot } from "../serialize/serialize-bot";

const SOUL_LIMIT = 50_000;
const LEAD_LENGTH = 180;
const RECENT_THREADS = 5;
const BYTES_PER_TOKEN = 4;

export function botOverview(bot: BotRecord, { agent, connectors, secrets }: AgentConfig): BotOverview {
  const { name, title, description: blurb } = serializeBot(bot);
  const model = modelDisplayName(agent.model);
  const reaches = grantList(connectors, "Every connected app in this workspace");
  return {
    who: { name, title, blurb, soulLead: firstSentence(agent.prompt) },
    does: [
      "Works in its own Orvane cloud sandbox",
      `Runs the ${visibleAgentName(agent.name) || "Orvane"} agent`,
      ...(model ? [`Uses ${model}`] : []),
    ],
    reaches,
    wont: secrets === "all" || secrets.length > 0 ? [] : ["Never sees workspace secrets unless granted"],
    recent: bot.sessions.slice(0, RECENT_THREADS).map((session) => ({
      at: firstValidTime(session.updated_at, session.created_at) ?? Date.now(),
      summary: `Thread “${session.custom_name || session.name || "New thread"}”`,
    })),
    setup: [
      { id: "identity", label: "Name and title", done: name !== "", section: "identity" },
      { id: "soul", label: "Standing instructions", done: agent.prompt !== "", section: "soul" },
      { id: "apps", label: "Connected apps", done: reaches.length > 0, section: "access" },
      { id: "schedule", label: "A routine", done: hasRoutines(bot), section: "routines" },
    ],
  };
}

export async function soulDocument({ name, prompt: soul }: BotAgent): Promise<SoulDocument> {
  const file = `.zendrel/opencode/agents/${name || "agent"}.md`;
  return { soul, revision: await sha256Hex(soul), bytes: utf8ByteLength(soul), limit: SOUL_LIMIT, file, drift: false };
}

export function systemPrompt(bot: BotRecord, { name, model, prompt }: BotAgent): SystemPromptPreview {
  const sections = [
    { id: "agent", label: "Agent", text: [name || "default", model].filter(Boolean).join(" · ") },
    {
      id: "instructions",
      label: "Instructions",
      text: prompt || "(none set — the project's default agent prompt applies)",
    },
    { id: "workspace", label: "Workspace", text: `Orvane cloud sandbox for project “${bot.project.name}”` },
  ].map((section) => ({ ...section, bytes: utf8ByteLength(section.text) }));
  const totalBytes = sections.reduce((sum, { bytes }) => sum + bytes, 0);
  return {
    sections,
    totalBytes,
    approxTokens: Math.ceil(totalBytes / BYTES_PER_TOKEN),
    note: "What the model sees at the start of every thread, assembled from the agent's prompt on Orvane.",
  };
}

function grantList(grant: Grant, labelOfAll: string): readonly string[] {
  return grant === "all" ? [labelOfAll] : grant;
}

function firstSentence(text: string): string {
  const trimmed = withoutMarkerLines(text).trim();
  const end = trimmed.search(/[.!?](?:\s|$)/);
  return trimmed.slice(0, end >= 0 && end < LEAD_LENGTH ? end + 1 : LEAD_LENGTH);
}
