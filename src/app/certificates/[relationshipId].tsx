export { CertificateScreen as default } from '#/features/verification/CertificateScreen'
