import { BotSettingsHost } from "@/bot-settings";
import type { SoulDocument } from "@/lib/records/bot-profile";
import type { MemoryOverview } from "@/lib/records/memory";
import type { LearnedSkill } from "@/lib/records/skill";
import { jsonResponse } from "@/orvane/backend/router/responses";
import { registerGet, registerPost } from "@/orvane/backend/router/router";
import { useDispatch } from "@/store";
import { Button } from "@/ui";

const MEMORY: MemoryOverview = {
  botId: "",
  workspacePath: "/memory",
  index: {
    lines: 250,
    bytes: 9000,
    maxLines: 200,
    maxBytes: 20_000,
    loadedLines: 200,
    loadedBytes: 7200,
    truncated: true,
    hash: "",
  },
  topics: [{ path: "/memory/clients.md", name: "clients.md", bytes: 1536, modifiedAt: Date.now() - 3_600_000 }],
  logs: [{ path: "/memory/log/monday.md", name: "monday.md", bytes: 420, modifiedAt: Date.now() - 86_400_000 }],
  canRevert: true,
  revertUnavailableReason: "",
};

const SKILL: LearnedSkill = {
  name: "month-end",
  description: "Closes the books at the end of a month.",
  enabled: false,
  source: "an imported archive",
  warnings: ["Runs commands", "Names an outside address"],
};

/** Serves only the Soul, Skills and Memory sections, in states that the real backend does not produce. */
export function setUpServer(): void {
  let soul: SoulDocument = {
    soul: "Be kind.",
    revision: "1",
    bytes: 8,
    limit: 24_000,
    file: "SOUL.md",
    drift: true,
    fileText: "Be **brief**.",
  };
  registerGet("/api/bots/:id/soul", () => jsonResponse(soul));
  registerPost("/api/bots/:id/soul/:action", ({ params }) => {
    soul = { ...soul, drift: false, ...(params.action === "apply-file" && { soul: soul.fileText }) };
    return jsonResponse(soul);
  });
  registerGet("/api/bots/:id/skills", () => jsonResponse({ skills: [SKILL], staged: [{}, {}] }));
  registerGet("/api/bots/:id/skills/:name", () => jsonResponse({ text: SKILL.description }));
  registerGet("/api/skill-library", () => jsonResponse({ skills: [], unavailable: true }));
  registerGet("/api/bots/:id/memory", () => jsonResponse(MEMORY));
  registerGet("/api/bots/:id/memory/file", () => jsonResponse({ text: "Invoices go out on Fridays.", hash: "1" }));
}

export function Screen() {
  const dispatch = useDispatch();
  return (
    <div className="flex min-h-0 flex-1">
      <main className="flex-1 p-6">
        <Button onClick={() => dispatch({ type: "toggleSettings", open: true, section: "soul" })}>
          Open the settings
        </Button>
      </main>
      <BotSettingsHost />
    </div>
  );
}
