import type { MessageTable } from "../en";

export const search = {
  "search.messages": "Messages",
  "search.groups": "Groupes",
  "search.none": "Aucun message ne correspond à « {query} ».",
  "search.noneLoaded":
    "Aucun message ne correspond à « {query} » dans les fils chargés jusqu’ici. Ouvrez un fil plus ancien pour y chercher aussi.",
  "search.partial":
    "Seuls les fils chargés jusqu’ici ont été parcourus. Ouvrez un fil plus ancien pour y chercher aussi.",
  "search.failed": "échec de la recherche : {reason}",
  "search.otherVersion": "autre version",
  "search.palette": "Palette de commandes",
  "search.placeholder": "Rechercher des bots, canaux, messages…",
  "search.empty": "Aucune conversation pour l’instant",
  "search.nothing": "Aucun bot, groupe ou message chargé ne correspond à « {query} »",
} satisfies MessageTable;
