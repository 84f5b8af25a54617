import { View } from 'react-native'
import { calendarDateOf } from '#/lib/dates'
import { DateField } from './DateField'
import { space } from './metrics'
import { TimeField } from './TimeField'
import type { useMoment } from './useMoment'

/** Where the day and a time are chosen. */
export const MomentFields = ({ day, time, setDay, setTime }: ReturnType<typeof useMoment>) => (
  <View style={{ flexDirection: 'row', gap: space.m }}>
    <DateField
      label="Date"
      value={day}
      earliest={calendarDateOf(new Date())}
      onChange={setDay}
      style={{ flex: 1.3 }}
    />
    <TimeField label="Time" value={time} onChange={setTime} style={{ flex: 1 }} />
  </View>
)
