import type { MessageTable } from "../en";

export const companyBackup = {
  "companyBackup.title": "Backups da empresa na nuvem",
  "companyBackup.account": "{organization} · {email}",
  "companyBackup.managedScope":
    "Suas cópias só estão disponíveis para a conta da empresa em que você entrou, em todos os seus computadores conectados. Outros membros não podem restaurá-las. Os backups automáticos ficam desativados, a menos que você os ative.",
  "companyBackup.managedEncryption":
    "Não é preciso senha de backup. Os arquivos permanecem criptografados, com chaves de criptografia protegidas pelo serviço de backup. Essa criptografia é gerenciada pelo serviço, não é de ponta a ponta.",
  "companyBackup.managedUploadWarning":
    "Enviar uma cópia criptografada DESTE espaço de trabalho atual para sua conta em {organization} ({email})? Ela pode conter conversas e arquivos pessoais. Continue somente se quiser este espaço de trabalho armazenado lá.",
  "companyBackup.managedPrivacy":
    "Chats, rascunhos e arquivos do usuário não têm dados sensíveis ocultados automaticamente e podem conter segredos colados. Faça backup somente dos dados que você quer armazenar neste serviço.",
  "companyBackup.daily": "Backups diários",
  "companyBackup.enableSchedule": "Ativar backups diários",
  "companyBackup.scheduleHelp":
    "Uma vez por dia, enquanto a janela deste app estiver aberta. Espaços de trabalho ocupados esperam; dias perdidos não são repostos.",
  "companyBackup.scheduleWarning":
    "Enviar automaticamente uma cópia criptografada DESTE espaço de trabalho atual para sua conta em {organization} ({email}), a partir de daqui a 24 horas. Isso inclui alterações futuras e pode conter conversas e arquivos pessoais. Isso não cria um espaço de trabalho profissional separado.",
  "companyBackup.schedulePassword": "Senha dos backups diários",
  "companyBackup.included": "O que é incluído e o que fica de fora?",
  "companyBackup.scheduleConsent":
    "Quero que este espaço de trabalho, incluindo os dados pessoais que ele venha a conter, seja copiado todos os dias para esta conta da empresa.",
  "companyBackup.scheduleFailed":
    "Não foi possível salvar a configuração de backup diário. Desbloqueie o chaveiro do sistema, verifique a conexão da empresa e tente novamente.",
  "companyBackup.nextBackup": "Próxima tentativa: {date}",
  "companyBackup.lastScheduledBackup": "Último backup agendado: {date}",
  "companyBackup.create": "Fazer backup deste espaço de trabalho",
  "companyBackup.restore": "Restaurar este backup",
  "companyBackup.delete": "Excluir backup na nuvem",
  "companyBackup.refresh": "Atualizar backups na nuvem",
  "companyBackup.cancel": "Cancelar",
  "companyBackup.cancelTransfer": "Cancelar transferência",
  "companyBackup.loading": "Carregando seus backups na nuvem…",
  "companyBackup.working": "Processando seu backup na nuvem…",
  "companyBackup.loadFailed":
    "Não foi possível carregar os backups na nuvem. Verifique a conexão da empresa e atualize.",
  "companyBackup.actionFailed":
    "Não foi possível concluir esta operação de backup. Verifique a senha, o espaço livre em disco e a conexão da empresa antes de tentar novamente.",
  "companyBackup.restoreFailed":
    "Não foi possível confirmar a substituição. Verifique o status do backup local antes de tentar novamente; se uma substituição já estiver preparada, encerre o app por completo e abra-o novamente.",
  "companyBackup.quota":
    "{used} de {total} usados ou reservados · Cópias mantidas após um backup bem-sucedido: até {count}.",
  "companyBackup.pending":
    "Envios ou limpezas não concluídos: {count}. Só cópias concluídas e validadas podem ser restauradas.",
  "companyBackup.empty": "Nenhum backup concluído na nuvem ainda.",
  "companyBackup.unknownDate": "Data indisponível",
  "companyBackup.uploadWarning":
    "Enviar uma cópia criptografada deste espaço de trabalho para sua conta em {organization} ({email})? Ela pode conter conversas e arquivos pessoais.",
  "companyBackup.previewHelp":
    "Primeiro baixe, verifique e veja a prévia deste backup criptografado. Seu espaço de trabalho atual só é substituído depois que você conferir a prévia e digitar REPLACE.",
  "companyBackup.deleteWarning":
    "Exclui permanentemente só o arquivo na nuvem mostrado acima. Seu espaço de trabalho atual e as outras cópias não mudam. Esta cópia na nuvem não pode ser recuperada.",
  "companyBackup.confirmDelete": "Digite DELETE para confirmar",
  "companyBackup.progress": "Progresso da transferência do backup",
  "companyBackup.transferred": "{done} de {total}",
  "companyBackup.scheduleStatus.off": "Desativado — nenhum envio agendado.",
  "companyBackup.scheduleStatus.waiting": "Ativado — aguardando o próximo backup.",
  "companyBackup.scheduleStatus.running": "Criando o backup criptografado de hoje…",
  "companyBackup.scheduleStatus.paused": "Esperando o espaço de trabalho local e a conexão da empresa ficarem prontos.",
  "companyBackup.scheduleStatus.error": "A última tentativa não foi concluída. Seus backups existentes não mudaram.",
  "companyBackup.phase.exporting": "Criando backup criptografado…",
  "companyBackup.phase.reading": "Verificando backup criptografado…",
  "companyBackup.phase.uploading": "Enviando backup criptografado…",
  "companyBackup.phase.completing": "Finalizando backup na nuvem…",
  "companyBackup.phase.downloading": "Baixando backup criptografado…",
  "companyBackup.phase.validating": "Verificando o backup baixado…",
  "companyBackup.phase.preparing": "Preparando a prévia do backup…",
  "companyBackup.phase.ready": "Transferência do backup concluída.",
} satisfies MessageTable;
