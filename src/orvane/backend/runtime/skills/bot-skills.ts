import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import type { LearnedSkill } from "@/lib/records/skill";
import { cloudApi } from "../../platform/cloud-api";
import { bareOrWrappedList } from "../../platform/lenient-fields";
import { HttpError } from "../../router/responses";
import { type AgentConfig, type Grant, withAgentConfig, writeSkillGrant } from "../bots/agent";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { toPlatformAgentName, toProductAgentName, toProductWording } from "../display-text/agent-names";
import { readBotPrefs, saveBotPrefs } from "../preferences/bot-preferences";
import { type GrantChange, reconcileSkillGrant, type SkillState, toggleSkillGrant } from "./skill-grant";

const text = z.string().catch("");
const catalogSchema = bareOrWrappedList("skills", z.object({ name: z.string(), description: text }));
const skillSchema = z.object({ body: text, description: text });

type Catalog = z.infer<typeof catalogSchema>;

/** Lists the catalogue's skills and whether the bot may use each of them. */
export function listBotSkills(bot: BotRecord): Promise<LearnedSkill[]> {
  return withAgentConfig(bot, async (config) => {
    const catalog = await readCatalog();
    const grant = await reconciledGrant(bot, config, catalog);
    return catalog.map(({ name, description }) => ({
      name: toProductAgentName(name),
      description: toProductWording(description),
      enabled: grant === "all" || grant.includes(name),
      source: "orvane",
      warnings: [],
    }));
  });
}

export async function readSkillText(name: string): Promise<{ text: string; description: string }> {
  const skill = skillSchema.parse(await cloudApi.get(`/skills/${encodeURIComponent(toPlatformAgentName(name))}`));
  return { text: toProductWording(skill.body), description: toProductWording(skill.description) };
}

export function setBotSkill(bot: BotRecord, name: string, isOn: boolean): Promise<void> {
  return withAgentConfig(bot, async (config) => {
    if (!config.agent.name) throw new HttpError("This bot has no agent config", 409);
    const state = skillState(bot, config, await readCatalog());
    await applyGrantChange(bot, config, toggleSkillGrant(state, toPlatformAgentName(name), isOn));
  });
}

async function readCatalog(): Promise<Catalog> {
  return catalogSchema.parse(await cloudApi.get("/skills"));
}

async function reconciledGrant(bot: BotRecord, config: AgentConfig, catalog: Catalog): Promise<Grant> {
  if (!config.agent.name || catalog.length === 0) return config.skills;
  const change = reconcileSkillGrant(skillState(bot, config, catalog));
  return applyGrantChange(bot, config, change).then(
    () => change.grant ?? config.skills,
    ignored("the stored grant stays, and the next listing tries again", config.skills),
  );
}

function skillState(bot: BotRecord, { skills }: AgentConfig, catalog: Catalog): SkillState {
  const { skillsAllExcept: intent } = readBotPrefs(botIdOf(bot));
  return { grant: skills, catalog: catalog.map(({ name }) => name), intent };
}

async function applyGrantChange(bot: BotRecord, { agent }: AgentConfig, { grant, intent }: GrantChange): Promise<void> {
  if (grant) await writeSkillGrant(bot, agent.name, grant);
  const { skillsAllExcept: stored } = readBotPrefs(botIdOf(bot));
  if (JSON.stringify(stored) !== JSON.stringify(intent)) saveBotPrefs(botIdOf(bot), { skillsAllExcept: intent });
}
