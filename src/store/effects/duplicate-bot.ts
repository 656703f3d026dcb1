import type { Bot } from "@/lib/records/bot";
import type { StoreAccess } from "./effect";
import { request } from "./request";
import { saveNewProfile } from "./save-new-profile";

/** The settings that a duplicate takes over unchanged. */
const COPIED_FIELDS = [
  "description",
  "soul",
  "notifications",
  "modelSelection",
  "computer",
  "cloudBackend",
  "avatarUrl",
  "avatarCrop",
] as const;

/**
 * Creates a copy of a bot. The copy must ask for consent of its own, but obeys the rules that restrict the original.
 */
export async function duplicateBot(botId: string, store: StoreAccess): Promise<Bot> {
  await store.botSettings.flush(botId);
  // This request makes the backend load the bot's configuration. Until then, the bot's record lacks its instructions,
  // description and model.
  await request("GET", ["bots", botId, "soul"]);
  const { bot: original } = await request<{ bot: Bot }>("GET", ["bots", botId]);
  const profile = {
    ...Object.fromEntries(COPIED_FIELDS.map((field) => [field, original[field]])),
    name: `${original.name} copy`,
    title: original.ownTitle, // a derived title must follow the copy's own description and model
    approvalRules: Object.fromEntries(Object.entries(original.approvalRules).filter(([, rule]) => rule !== "allow")),
  };
  const { bot } = await store.runOnce(["copy", botId], async (attemptId) => {
    const { bot: blank } = await request<{ bot: Bot }>("POST", ["bots"], undefined, { attemptId });
    return saveNewProfile(blank.id, profile);
  });
  return bot;
}
