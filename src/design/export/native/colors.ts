import { roundTo } from "@shared/design/values";
import { readColor } from "../../model/paint/colors";
import { parameterOf } from "../code-layer";

export function swiftColor(color: string | null | undefined): string | undefined {
  const rgba = readColor(color);
  if (!rgba) return parameterOf(color ?? undefined);
  const [red, green, blue] = rgba.map((channel) => roundTo(channel / 255));
  const opacity = rgba[3] < 1 ? `, opacity: ${roundTo(rgba[3])}` : "";
  return `Color(red: ${red}, green: ${green}, blue: ${blue}${opacity})`;
}

export function composeColor(color: string | null | undefined): string | undefined {
  const rgba = readColor(color);
  if (!rgba) return parameterOf(color ?? undefined);
  const [red, green, blue, alpha] = rgba;
  const digits = [alpha * 255, red, green, blue].map((channel) => Math.round(channel).toString(16).padStart(2, "0"));
  return `Color(0x${digits.join("").toUpperCase()})`;
}
