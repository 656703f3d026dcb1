import { PROJECT_KEY } from "@shared/code/session";
import { isRecord } from "@shared/values/is-record";
import type { PageMessages } from "../../host/page-messages";
import { type OpenInCodeOptions, openDesignInCode } from "./open-in-code";

const BACKGROUND = /^#([0-9a-f]{2})([0-9a-f]{2})([0-9a-f]{2})/i;

export function registerDesignCodeHandlers(page: PageMessages, options: OpenInCodeOptions): void {
  const { code } = options;
  page.handle("design:project", async () => {
    const project = await code?.secrets.get(PROJECT_KEY);
    if (!isRecord(project) || typeof project.id !== "string") return null;
    return { id: project.id, name: typeof project.name === "string" ? project.name : "" };
  });
  page.handle("design:select-project", (id) => code?.host.isAvailable() === true && code.host.selectProject(id));
  page.handle("design:code-scheme", () => colorSchemeOf(code?.host.chromeBackground() ?? ""));
  page.handle("design:open-in-code", (chat) => openDesignInCode(chat, options));
}

function colorSchemeOf(background: string): "light" | "dark" | null {
  const channels = BACKGROUND.exec(background)?.slice(1);
  if (!channels) return null;
  const [red = 0, green = 0, blue = 0] = channels.map((digits) => Number.parseInt(digits, 16) / 255);
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue > 0.5 ? "light" : "dark";
}
