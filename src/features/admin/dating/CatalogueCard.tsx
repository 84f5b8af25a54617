/*
 * Shows one catalogue entry with a switch and a delete button. Both run through busily, which
 * disables them together until the task is over, so a second tap cannot start another write. The
 * switch shows isActive as given, so its position follows the data of the caller and not the tap.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { Card } from '#/ui/Card'
import { IconButton } from '#/ui/IconButton'
import { space } from '#/ui/metrics'
import { SwitchRow } from '#/ui/SwitchRow'
import { useTheme } from '#/ui/theme'

interface Props {
  title: string
  text: string
  isActive: boolean
  onToggle: () => Promise<unknown>
  onDelete: () => Promise<unknown>
}

/** One entry, which members can choose while it is switched on. */
export function CatalogueCard({ title, text, isActive, onToggle, onDelete }: Props) {
  const { tones } = useTheme()
  const [isBusy, setBusy] = useState(false)
  // Returns a handler and does not run the task itself, which is why it can be called while
  // rendering. The tasks are expected to report their own failures.
  const busily = (task: () => Promise<unknown>) => async () => {
    setBusy(true)
    await task()
    setBusy(false)
  }
  return (
    <Card style={{ flexDirection: 'row', alignItems: 'center', paddingVertical: space.s }}>
      <View style={{ flex: 1 }}>
        <SwitchRow
          title={title}
          subtitle={text}
          value={isActive}
          disabled={isBusy}
          onValueChange={busily(onToggle)}
        />
      </View>
      <IconButton
        icon="trash-outline"
        label={`Delete ${title}`}
        color={tones.danger.text}
        disabled={isBusy}
        onPress={busily(onDelete)}
      />
    </Card>
  )
}
