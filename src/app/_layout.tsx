export { ZelkRootLayoutWrapper as default } from '#/features/shell/RootLayout'
