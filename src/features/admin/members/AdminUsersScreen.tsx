/*
 * Lets admins search the accounts and act on each one through its card. The typed text is trimmed
 * and settled before it becomes the search, and the totals come from a query of their own. Which
 * card has its restrictions open is decided here and not in the cards.
 */
import { useState } from 'react'
import { StaffGate } from '#/features/admin/StaffGate'
import { StaffList } from '#/features/admin/StaffList'
import { Totals } from '#/features/admin/Totals'
import { alert } from '#/lib/dialogs'
import { useSettled } from '#/lib/useSettled'
import { EmptyState } from '#/ui/EmptyState'
import { SearchField } from '#/ui/SearchField'
import { MemberCard } from './MemberCard'
import { useAccountCounts, useAccounts } from './members'
import { SampleProfiles } from './SampleProfiles'

/** Where admins look after members: bans, restrictions, proofs and roles. */
export const AdminUsersScreen = () => (
  <StaffGate title="Users" atLeast="admin">
    <Members />
  </StaffGate>
)

/**
 * Holds the search and the open card, and sits inside the gate as its child.
 */
function Members() {
  // Shown in the field as typed, blanks included; the trimmed form goes to the query.
  const [typed, setTyped] = useState('')
  /** Whose restrictions are open: one member's at most. */
  const [opened, setOpened] = useState<string | null>(null)
  // Trimming comes first, so " ann " and "ann" are the same search and a blank at the end starts
  // no new one.
  const search = useSettled(typed.trim())
  const accounts = useAccounts(search)
  // Takes no search, so the totals do not follow what is typed.
  const { data: counts } = useAccountCounts()

  return (
    <StaffList
      title="Manage Users"
      query={accounts}
      onFailure={error => {
        // Staff get the general message, while the error itself goes to the log.
        console.error('Failed to load users:', error)
        alert('Error', 'Failed to load users')
      }}
      renderItem={account => (
        <MemberCard
          account={account}
          isOpen={opened === account.id}
          onOpen={isOpen => setOpened(isOpen ? account.id : null)}
        />
      )}
      empty={<EmptyState icon="people-outline" title="No users found" />}
      header={
        <>
          <SampleProfiles />
          <SearchField label="Search users" value={typed} onChange={setTyped} />
          <Totals
            totals={[
              { title: 'Total Users', count: counts?.total },
              { title: 'Verified', count: counts?.verified },
              { title: 'Admins', count: counts?.admins },
            ]}
          />
        </>
      }
    />
  )
}
