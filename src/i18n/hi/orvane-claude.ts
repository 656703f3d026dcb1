import type { MessageTable } from "../en";

export const orvaneClaude = {
  "orvaneClaude.signInOnWeb":
    "Claude सब्सक्रिप्शन: यहाँ अपने Claude मॉडल इस्तेमाल करने के लिए इस सत्र में वेब पर Claude में साइन इन करें।",
} satisfies MessageTable;
