/*
 * Draws a card of shortcuts for one relationship, followed by a notice that it is verified and
 * public. The shortcuts come from a fixed list: each gets a path built from the relationship's id,
 * and those whose path useRouteExists turns down are left out before anything is drawn. The notice
 * has no condition of its own, so whoever renders the card decides that the relationship is
 * verified.
 */
import { router } from 'expo-router'
import { View } from 'react-native'
import { Card } from '#/ui/Card'
import { Icon } from '#/ui/Icon'
import type { IconName } from '#/ui/iconProps'
import { radius, space } from '#/ui/metrics'
import { Notice } from '#/ui/Notice'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { mix, useTheme } from '#/ui/theme'
import { useRouteExists } from '#/ui/useRouteExists'

/**
 * The folder becomes the first segment of the path, so it has to match a route. The title doubles
 * as the React key and must stay unique.
 */
const tools: { title: string; icon: IconName; folder: string }[] = [
  { title: 'Certificate', icon: 'ribbon-outline', folder: 'certificates' },
  { title: 'Anniversary', icon: 'calendar-outline', folder: 'anniversary' },
]

/** What a verified couple can do. */
export function RelationshipTools({ relationshipId }: { relationshipId: string }) {
  const { tones } = useTheme()
  const exists = useRouteExists()
  // For the id "r1" the first tool gets the path "/certificates/r1". The same string is tested
  // here and pushed on a press, so a tile leads to exactly the path that was checked. When none
  // passes, the row is omitted too.
  const offered = tools
    .map(tool => ({ ...tool, path: `/${tool.folder}/${relationshipId}` }))
    .filter(({ path }) => exists(path))

  return (
    <Card title="Relationship Tools">
      {offered.length > 0 && (
        <View style={{ flexDirection: 'row', gap: space.m }}>
          {offered.map(({ title, icon, path }) => (
            <Touchable
              key={title}
              onPress={() => router.push(path)}
              style={{
                flex: 1,
                alignItems: 'center',
                gap: space.s,
                padding: space.l,
                borderRadius: radius.l,
                backgroundColor: tones.primary.tint,
              }}
              activeStyle={{ backgroundColor: mix(tones.primary.tint, tones.primary.text, 0.1) }}
            >
              <Icon name={icon} size={30} color={tones.primary.text} />
              <Text variant="label" align="center">
                {title}
              </Text>
            </Touchable>
          ))}
        </View>
      )}
      <Notice tone="success" icon="shield-checkmark-outline">
        Your relationship is verified and publicly visible. Others can now find it by search and see that you
        are in a registered relationship.
      </Notice>
    </Card>
  )
}
