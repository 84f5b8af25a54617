/*
 * Reads the choices for a date from the backend and gives screens a built-in set while there is no
 * answer. One query fetches the active rows of all four kinds, which are then split by their type,
 * each list keeping the order of the query. An answer replaces the built-in set as a whole, so a
 * kind without rows is an empty list.
 */
import { useQuery } from '@tanstack/react-query'
import { supabase } from '#/lib/supabase'
import { inTitleCase } from '#/lib/text'

export interface Option {
  value: string
  title: string
}

/** What can be chosen for a date, as staff keep it. */
interface DateOptions {
  dressCodes: Option[]
  budgetRanges: Option[]
  expenseHandling: Option[]
  suggestedActivities: Option[]
}

/** Offered while the catalogue isn't there. */
const usualOptions: DateOptions = {
  dressCodes: ['casual', 'smart_casual', 'formal', 'beach', 'outdoor'].map(value => ({
    value,
    title: inTitleCase(value),
  })),
  budgetRanges: ['low', 'medium', 'high'].map(value => ({ value, title: `${inTitleCase(value)} Budget` })),
  expenseHandling: [
    { value: 'split', title: 'Split the Bill' },
    { value: 'initiator_pays', title: "I'll Pay" },
    { value: 'acceptor_pays', title: 'You Pay' },
  ],
  suggestedActivities: [],
}

/** What staff offer at the moment, in their order. */
export async function getDateOptions(): Promise<DateOptions> {
  const { data } = await supabase
    .from('dating_date_options')
    .select('option_type, option_value, display_label')
    .eq('is_active', true)
    .order('display_order')
    .order('id')
    .throwOnError()
  // A row with an empty or missing label shows its value instead, put in words by the function
  // given for its kind.
  const of = (type: string, inWords: (value: string) => string) =>
    data
      .filter(({ option_type }) => option_type === type)
      .map(({ option_value, display_label }) => ({
        value: option_value,
        title: display_label || inWords(option_value),
      }))
  return {
    dressCodes: of('dress_code', inTitleCase),
    budgetRanges: of('budget_range', inTitleCase),
    // A request can hold no other ways to pay.
    expenseHandling: of('expense_handling', value => value).filter(({ value }) =>
      usualOptions.expenseHandling.some(usual => usual.value === value),
    ),
    suggestedActivities: of('suggested_activity', value => value),
  }
}

/**
 * `data` is undefined until a read succeeds, so a failed first read shows the usual options too.
 */
export const useDateOptions = () =>
  useQuery({ queryKey: ['date options'], queryFn: getDateOptions, staleTime: 60_000 }).data ?? usualOptions
