/** One or two initials from a name or e-mail address: "mara.lind@home" gives "ML", and an empty label gives "?". */
export function initialsOf(label: string): string {
  const [name = ""] = label.split("@");
  const [first, second] = name.split(/[\s._-]+/).filter((part) => part !== "");
  return (firstCharacter(first) ?? "?").concat(firstCharacter(second) ?? "").toUpperCase();
}

function firstCharacter(part: string | undefined): string | undefined {
  return part && [...part][0];
}
