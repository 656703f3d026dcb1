const SHORTHANDS = /^(?:padding|margin|background|gap|border|font|text-decoration|mask)$/;

/** Whether a declaration of the shorthand resets an earlier one of the property. */
export function isResetBy(shorthand: string, property: string): boolean {
  if (!SHORTHANDS.test(shorthand) || property.endsWith("radius")) return false;
  return (
    property.replace("-webkit-background", "background").startsWith(`${shorthand}-`) ||
    (shorthand === "font" && property === "line-height")
  );
}
