import { redactSecrets } from "@shared/values/redact-secrets";
import { stripConfettiMarker } from "@/lib/conversation/confetti";
import { readableText } from "@/lib/conversation/readable-text";
import { saveFile } from "@/lib/files/save-file";
import { loadAvatarImage } from "@/lib/images/avatar-image";
import type { ChatMessage } from "@/lib/records/message";
import { shownPrompt } from "../sharing/shown-prompt";
import { type ReplayStep, type RunReplay, renderRunReplayPage } from "./replay-page";
import { findRun } from "./run-stats";

/** Saves the run that ends with this reply as one self-contained HTML file. */
export async function downloadRunReplay(
  botName: string,
  messages: readonly ChatMessage[],
  replyId: string,
): Promise<void> {
  const replay = collectRunReplay(botName, messages, replyId);
  if (!replay) return;
  const steps = await Promise.all(
    replay.steps.map(async (step) => ({ ...step, image: step.image && (await inlineImage(step.image)) })),
  );
  saveFile(new Blob([renderRunReplayPage({ ...replay, steps })], { type: "text/html" }), replayFileName(botName));
}

export function collectRunReplay(
  botName: string,
  messages: readonly ChatMessage[],
  replyId: string,
): RunReplay | undefined {
  const run = findRun(messages, replyId);
  if (!run) return undefined;
  const { ask, between, reply } = run;
  return {
    botName,
    // Include the messages that the user sent while the bot was working, because the reply may answer only those.
    ask: [ask, ...between]
      .flatMap((message) =>
        message.role === "user" && message.kind === "text" ? readableText(shownPrompt(message).text) : [],
      )
      .join("\n\n"),
    steps: between.flatMap(toReplayStep),
    answer: reply.kind === "text" ? stripConfettiMarker(reply.sourceText ?? reply.text) : "",
    at: reply.at,
  };
}

export function replayFileName(botName: string): string {
  return `${botName.replace(/[^\p{L}\p{M}\p{N}_-]+/gu, "-").toLowerCase()}-replay.html`;
}

function toReplayStep(message: ChatMessage): ReplayStep | [] {
  if (message.kind === "screen" && message.png) {
    return { label: "The screen", image: `data:${message.mime ?? "image/png"};base64,${message.png}` };
  }
  if (message.kind !== "activity" || message.tool.name === "reasoning") return [];
  const { spoken, name, summary, ok, screen } = message.tool;
  return { label: spoken || name, detail: summary && redactSecrets(summary), ok, image: screen };
}

/** The image as a data URL; undefined if it cannot be read, so that the page is still saved. */
async function inlineImage(source: string): Promise<string | undefined> {
  if (source.startsWith("data:")) return source;
  try {
    const response = await fetch(await loadAvatarImage(source));
    if (!response.ok) return undefined;
    const image = await response.blob();
    return await new Promise((resolve, reject) => {
      const reader = new FileReader();
      reader.onload = () => resolve(String(reader.result));
      reader.onerror = () => reject(reader.error);
      reader.readAsDataURL(image);
    });
  } catch {
    return undefined; // the replay shows the step without its picture
  }
}
