import { router } from 'expo-router'
import { Button } from './Button'
import { moments } from './comingTogether'
import { Entrance } from './Entrance'

/** Below a new couple, once they are together: what there is to do next. */
export const CertificateButton = ({ relationshipId }: { relationshipId: string }) => (
  <Entrance delay={moments.settled} fade={500}>
    <Button
      title="Get Your Certificate"
      icon="ribbon-outline"
      onPress={() => router.push(`/certificates/${relationshipId}`)}
    />
  </Entrance>
)
