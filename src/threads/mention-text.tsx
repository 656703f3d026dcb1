import { findMentions } from "@shared/rooms/mentions";
import type { CSSProperties } from "react";
import type { MentionPeer } from "@/lib/references/mentions";
import { MASCOT_COLORS } from "@/mascot/colors";

export interface MentionTextProps {
  readonly text: string;
  readonly peers: readonly MentionPeer[];
  readonly everyone?: boolean;
}

/** Plain text with each @mention underlined in its bot's colour. */
export function MentionText({ text, peers, everyone = false }: MentionTextProps) {
  const mentions = findMentions(text, peers, everyone);
  if (mentions.length === 0) return text;
  return (
    <>
      {mentions.map(({ start, end, peer }, index) => (
        <span key={start}>
          {text.slice(mentions[index - 1]?.end ?? 0, start)}
          <span
            className="mention-highlight font-medium underline decoration-(--mention-color,var(--color-ink-tertiary)) decoration-2 underline-offset-3"
            style={mentionStyle(peer?.color)}
          >
            {text.slice(start, end)}
          </span>
        </span>
      ))}
      {text.slice(mentions.at(-1)?.end)}
    </>
  );
}

function mentionStyle(color: string | undefined): CSSProperties | undefined {
  const value = new Map<string | undefined, string>(Object.entries(MASCOT_COLORS)).get(color);
  return value ? ({ "--mention-color": value } as CSSProperties) : undefined;
}
