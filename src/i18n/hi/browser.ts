import type { MessageTable } from "../en";

export const browser = {
  "browser.notInstalled": "बिल्ट-इन ब्राउज़र अभी Orvane पर उपलब्ध नहीं है — आपका बॉट अपने क्लाउड कंप्यूटर से वेब देखता है।",
  "browser.noEngine": "इस सर्वर में ब्राउज़र इंजन नहीं है।",
} satisfies MessageTable;
