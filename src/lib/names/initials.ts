/** One or two capitals for a person's name or address: "mara.lind@home" gives "ML", nothing gives "?". */
export function initialsOf(label: string): string {
  const [name = ""] = label.split("@");
  const [first, second] = name.split(/[\s._-]+/).filter((part) => part !== "");
  return (firstCharacter(first) ?? "?").concat(firstCharacter(second) ?? "").toUpperCase();
}

function firstCharacter(part: string | undefined): string | undefined {
  return part && [...part][0];
}
