import type { MessageTable } from "../en";

export const agentImport = {
  "agentImport.title": "Grok Bot से इंपोर्ट करें",
  "agentImport.description": "अपने Grok Bot एजेंट यहाँ लाएँ: निर्देश, अवतार, कौशल, रूटीन और यादें।",
} satisfies MessageTable;
