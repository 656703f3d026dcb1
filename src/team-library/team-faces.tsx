import { MASCOT_BODY_NAMES, MASCOT_COLOR_NAMES } from "@shared/bots/appearance";
import { translateCount } from "@/lib/language/translate";
import { Mascot } from "@/mascot/mascot";

const TEAM_FACE_MOODS = ["happy", "curious", "excited", "listening"] as const;
const SHOWN_FACES = 4;

export interface TeamFaceProps {
  /** A number that selects the colour and the body. */
  readonly color: number;
  /** A number that selects the mood. */
  readonly mood: number;
  readonly size: number;
  readonly label?: string;
}

/** The face of a bot that does not exist yet. */
export function TeamFace({ color, mood, size, label }: TeamFaceProps) {
  return (
    <Mascot
      color={MASCOT_COLOR_NAMES[color % MASCOT_COLOR_NAMES.length] ?? "green"}
      bodyId={MASCOT_BODY_NAMES[(7 * color + 3) % MASCOT_BODY_NAMES.length]}
      state={TEAM_FACE_MOODS[mood % TEAM_FACE_MOODS.length]}
      size={size}
      label={label}
      animated={false}
    />
  );
}

interface TeamBotStackProps {
  /** The row's position in its list; it varies the colours. */
  readonly index: number;
  readonly members: number;
}

/** A small picture of a team. */
export function TeamBotStack({ index, members }: TeamBotStackProps) {
  const count = Math.max(1, members);
  const faces = Array.from({ length: Math.min(count, SHOWN_FACES) }, (_, position) => position);
  return (
    <span role="img" aria-label={translateCount("recipes.bots", count)} className="flex flex-none items-center">
      {faces.map((position) => (
        <span key={position} className="relative not-first:-ml-3" style={{ zIndex: SHOWN_FACES - position }}>
          <TeamFace color={3 * index + position} mood={index + position} size={32} />
        </span>
      ))}
      {count > SHOWN_FACES && (
        <span className="-ml-1.5 relative z-10 grid size-6 place-items-center rounded-full bg-raised-hover font-mono text-2xs">
          +{count - SHOWN_FACES}
        </span>
      )}
    </span>
  );
}
