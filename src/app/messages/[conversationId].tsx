export { ConversationDetailScreen as default } from '#/features/messaging/ConversationDetailScreen'
