import type { MessageTable } from "../en";

export const approvalMode = {
  "approvalMode.ask.label": "Nach Freigabe fragen",
  "approvalMode.ask.chip": "Fragen",
  "approvalMode.ask.desc": "Fragt vor Befehlen und Dateiänderungen nach deiner Freigabe",
  "approvalMode.edits.label": "Bearbeitungen automatisch annehmen",
  "approvalMode.edits.chip": "Bearbeitungen",
  "approvalMode.edits.desc":
    "Gibt Dateiänderungen automatisch frei; andere Aktionen können weiterhin eine Freigabe verlangen",
  "approvalMode.auto.label": "Für mich freigeben",
  "approvalMode.auto.chip": "Auto",
  "approvalMode.auto.desc":
    "Lässt die automatische Prüfung des Anbieters übliche Aktionen freigeben und nach den übrigen fragen",
  "approvalMode.full.label": "Voller Zugriff",
  "approvalMode.full.chip": "Voller Zugriff",
  "approvalMode.full.desc": "Voller Zugriff auf den Computer (erhöhtes Risiko)",
  "approvalMode.custom.label": "Benutzerdefiniert (config.toml)",
  "approvalMode.custom.chip": "Benutzerdef.",
  "approvalMode.custom.desc": "Verwendet die Berechtigungen aus config.toml",
  "approvalMode.antigravity.label": "Auto (Voller Zugriff)",
  "approvalMode.antigravity.desc":
    "Gibt Tool-Anfragen dieses Bots automatisch frei, auch Befehle, Bearbeitungen und Computer-Aktionen. Ohne automatische Prüfung.",
  "approvalMode.noNativeReview": "Dieser Anbieter hat keine automatische Prüfung; verhält sich wie „Fragen“",
  "approvalMode.triggerAria": "{mode} für {provider}",
  "approvalMode.busy": "Stoppe den Zug dieses Bots, bevor du seine Freigabestufe änderst",
  "approvalMode.threadTrustedNotice": "Voller Zugriff gilt nur für diesen Thread.",
  "approvalMode.menuAria": "Freigabestufe für {provider}",
  "approvalMode.question": "Wie sollen Aktionen von {provider} freigegeben werden?",
  "approvalMode.learnMore": "Mehr erfahren",
  "approvalMode.customLocalOnly":
    "Benutzerdefinierte Berechtigungen lassen sich nur in der installierten Desktop-App ändern",
  "approvalMode.customLocalOnlyDot":
    "Benutzerdefinierte Berechtigungen lassen sich nur in der installierten Desktop-App ändern.",
  "approvalMode.antigravityLocalOnly": "Auto (Voller Zugriff) gibt es in der lokal installierten Desktop-App.",
  "approvalMode.trustedLocalOnly": "Voller Zugriff und Benutzerdefiniert gibt es in der installierten Desktop-App.",
  "approvalMode.thisPc":
    "Auf diesem PC handelt der Bot ohne zu fragen, außer im Menü des Ordners ist „Ask before each action“ an.",
} satisfies MessageTable;
