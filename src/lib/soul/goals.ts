const START = "<!-- goals -->";
const END = "<!-- /goals -->";

/** The standing goals listed in a bot's soul. */
export function goalsOf(soul = ""): readonly string[] {
  const startsAt = soul.indexOf(START);
  const endsAt = startsAt < 0 ? -1 : soul.indexOf(END, startsAt);
  const lines = endsAt < 0 ? [] : soul.slice(startsAt + START.length, endsAt).split("\n");
  return lines.flatMap((line) => /^- (.+)/.exec(line)?.[1]?.trim() || []);
}
