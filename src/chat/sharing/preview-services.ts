import type { ChatMessage } from "@/lib/records/message";

/** A site that the bot serves on a port of its computer. */
export interface PreviewService {
  readonly port: number;
  readonly path: string;
  readonly label: string;
}

const TARGET = /^(?:(?:https?:\/\/)?(?:localhost|127\.0\.0\.1|0\.0\.0\.0):)?(\d{2,5})(\/\S*)?$/i;

/** The sites that the thread's tool calls have previewed: one per port, newest first. */
export function previewServices(transcript: readonly ChatMessage[]): readonly PreviewService[] {
  const byPort = new Map<number, PreviewService>();
  for (const message of transcript.toReversed()) {
    const label = message.kind === "activity" && message.tool.preview?.label;
    const target = label && parsePreviewTarget(label);
    if (target && !byPort.has(target.port)) byPort.set(target.port, { ...target, label });
  }
  return [...byPort.values()];
}

function parsePreviewTarget(label: string): Omit<PreviewService, "label"> | undefined {
  const [, digits, path = "/"] = TARGET.exec(label.trim()) ?? [];
  const port = Number(digits);
  return port >= 1 && port <= 65_535 ? { port, path } : undefined;
}
