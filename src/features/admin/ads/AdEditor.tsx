/*
 * Edits one advertisement in a sheet, or makes a new one when no ad is given. The fields read and
 * write a single form object; FormSheet runs handleSaveAd, which checks the form and then calls
 * saveAd. That turns the form into changes, sends them through the store and closes the sheet on
 * success. The staff lists are read again whether the saving worked or not.
 */
import { useState } from 'react'
import { FormSheet } from '#/features/admin/FormSheet'
import { reloadStaffLists } from '#/features/admin/staffPages'
import { wrongInContent, wrongInCta } from '#/features/ads/adRules'
import { ctaTypes, placements } from '#/features/ads/promoteSteps'
import { alert, confirm } from '#/lib/dialogs'
import { newId } from '#/lib/newId'
import { capitalized } from '#/lib/text'
import { useApp } from '#/state/store'
import { Card } from '#/ui/Card'
import { Checkbox } from '#/ui/Choices'
import { Field, type FieldProps } from '#/ui/Field'
import { PickOne } from '#/ui/Pick'
import { Segmented } from '#/ui/Segmented'
import { Text } from '#/ui/Text'
import { type AdForm, adFormOf, changesOf, looksLikeVideo, newAdForm } from './adForm'
import type { AdReviewEntry } from './adReviews'

/**
 * Makes options for the pickers out of bare values: 'unpaid' written with toUpperCase becomes {
 * value: 'unpaid', title: 'UNPAID' }. The value goes into the form as it stands, so changing how a
 * title is written never changes what is saved.
 */
const named = (values: readonly string[], write = capitalized) =>
  values.map(value => ({ value, title: write(value) }))
const types = named(['banner', 'card', 'video'])
const statuses = named(['pending', 'approved', 'rejected', 'paused'])
const billingStatuses = named(['unpaid', 'paid', 'failed', 'refunded'], value => value.toUpperCase())

/**
 * Spread into the fields for addresses and the Messenger ID. The latter sets inputMode to 'text'
 * after the spread, and that order is what lets it win.
 */
const web = { autoCapitalize: 'none', autoCorrect: false, autoComplete: 'off', inputMode: 'url' } as const
const money = { keyboardType: 'decimal-pad', maxLength: 12 } as const

/**
 * The keys of AdForm that hold text, so that text() can't be called with a checkbox such as
 * active. A key whose type is a narrower kind of string passes as well.
 */
type TextKey = { [Key in keyof AdForm]: AdForm[Key] extends string ? Key : never }[keyof AdForm]

interface Props {
  /** None for a new one. */
  ad?: AdReviewEntry | undefined
  /**
   * Called here after a successful save; FormSheet also calls it for Cancel, since no onCancel is
   * given.
   */
  onClose: () => void
}

/** All of an advertisement, as admins see it. */
export function AdEditor({ ad, onClose }: Props) {
  // Filled once, when the editor is mounted. A list that reloads behind the sheet doesn't
  // overwrite what is being typed.
  const [form, setForm] = useState(() => (ad ? adFormOf(ad) : newAdForm))
  // Made once for each opened editor, not for each press. If creating fails and somebody presses
  // Create again, the second try carries the same id. When an ad is edited this id stays unused,
  // and ad.id counts.
  const [id] = useState(newId)
  // Merges into the latest form, not the one of this render, so that two changes in quick
  // succession both stay.
  const change = (fields: Partial<AdForm>) => setForm(before => ({ ...before, ...fields }))

  // Sends the form without checking it; handleSaveAd has to come first.
  const saveAd = async () => {
    const { createAdvertisement, updateAdvertisement } = useApp.getState()
    // The targeting the ad already has goes in beside the form. A new ad has none, so undefined is
    // passed.
    const changes = changesOf(form, ad?.targeting)
    // An update also sends the updatedAt of the ad as it was opened, which tells the store which
    // state the changes were based on. Either call gives something falsy when nothing was saved.
    const saved = ad
      ? await updateAdvertisement(ad.id, changes, ad.updatedAt)
      : await createAdvertisement({ ...changes, id })
    // After a failure the sheet stays open with everything typed still in it.
    if (saved) onClose()
    else alert('Error', 'The ad was not saved. It may have been edited or deleted since you opened it.')
    // Runs after a failure too, because the ad may have been changed or deleted by somebody else
    // and the list behind the sheet would still show the old one.
    await reloadStaffLists()
  }

  // Checks in steps and stops at the first problem, so staff see one message at a time. FormSheet
  // awaits this, which keeps its buttons busy during the question about the video as well.
  const handleSaveAd = async () => {
    // Either nothing or the arguments for alert, which is why it can be spread. The same holds for
    // wrongInCta below.
    const wrongContent = wrongInContent(form)
    if (wrongContent) return alert(...wrongContent)
    // A doubt, not an error: an address can lead to a video without looking like it, so staff may
    // go on. Declining returns to the form with nothing sent.
    if (form.type === 'video' && !looksLikeVideo(form.imageUrl)) {
      const goesOn = await confirm({
        title: 'Video URL Warning',
        message:
          "The URL doesn't appear to be a video file. For video ads, please use a video URL (e.g., .mp4, .mov).",
        yes: 'Continue Anyway',
      })
      if (!goesOn) return
    }
    // Comes after the question about the video, so somebody who chose to continue can still be
    // stopped here.
    const wrongCta = wrongInCta(form)
    if (wrongCta) return alert(...wrongCta)
    await saveAd()
  }

  // A function that is called, not a component: a component made anew in each render would remount
  // its input and lose the focus at every letter. The limit of 2000 stands before the spread so
  // that a field can set its own, as the title does with 500. Label, value and handler stand after
  // it and can't be replaced.
  const text = (key: TextKey, label: string, more: Partial<FieldProps> = {}) => (
    <Field
      maxLength={2000}
      {...more}
      label={label}
      value={form[key]}
      onChangeText={value => change({ [key]: value })}
    />
  )
  // Images and videos share the field imageUrl. Changing the type changes its label, placeholder
  // and hint but keeps the address that was typed.
  const isVideo = form.type === 'video'

  return (
    <FormSheet
      title={ad ? 'Edit Advertisement' : 'New Advertisement'}
      button={ad ? 'Update' : 'Create'}
      onClose={onClose}
      onSave={handleSaveAd}
    >
      {text('title', 'Title *', { placeholder: 'Enter ad title', maxLength: 500 })}
      {text('description', 'Description *', {
        placeholder: 'Enter ad description',
        lines: 3,
        maxLength: 5000,
      })}
      {text('imageUrl', isVideo ? 'Video URL *' : 'Image URL *', {
        ...web,
        placeholder: isVideo ? 'https://example.com/video.mp4' : 'https://example.com/image.jpg',
        hint: isVideo
          ? '💡 For video ads, use a video URL (.mp4, .mov, etc.). In reels, video ads will show as overlays with skip functionality.'
          : undefined,
      })}
      {text('linkUrl', 'Link URL (Optional)', { ...web, placeholder: 'https://example.com' })}
      <Segmented label="Type" options={types} value={form.type} onChange={type => change({ type })} />
      <Segmented
        label="Placement"
        options={placements}
        value={form.placement}
        onChange={placement => change({ placement })}
      />

      <Card title="Call To Action">
        <Segmented
          label="Where the ad leads"
          options={ctaTypes}
          value={form.ctaType}
          onChange={ctaType => change({ ctaType })}
        />
        {form.ctaType === 'whatsapp' &&
          text('ctaPhone', 'WhatsApp Number *', {
            placeholder: '+1234567890',
            keyboardType: 'phone-pad',
            maxLength: 50,
          })}
        {form.ctaType === 'messenger' &&
          text('ctaMessengerId', 'Messenger Page/User ID *', {
            ...web,
            inputMode: 'text',
            placeholder: 'page_id or username',
            maxLength: 200,
          })}
        {form.ctaType === 'website' ? (
          <Field
            {...web}
            label="Website URL *"
            placeholder="https://example.com"
            maxLength={2000}
            value={form.ctaUrl || form.linkUrl}
            onChangeText={ctaUrl => change({ ctaUrl })}
          />
        ) : (
          text('ctaMessage', 'Template Message (Optional)', {
            placeholder: "Hi, I'm interested...",
            lines: 3,
          })
        )}
      </Card>

      <Card title="Sponsor">
        {text('sponsorName', 'Sponsor Name', { placeholder: 'Brand or company name', maxLength: 200 })}
        <Checkbox
          title="Verified Sponsor"
          checked={form.sponsorVerified}
          onChange={sponsorVerified => change({ sponsorVerified })}
        />
        <Checkbox title="Active" checked={form.active} onChange={active => change({ active })} />
      </Card>

      <Card title="Review & Billing">
        <PickOne
          label="Status"
          options={statuses}
          value={form.status}
          onChange={status => change({ status })}
        />
        {form.status === 'rejected' &&
          text('rejectionReason', 'Rejection Reason', {
            placeholder: 'Explain why this ad was rejected',
            lines: 3,
          })}
        <PickOne
          label="Billing status"
          options={billingStatuses}
          value={form.billingStatus}
          onChange={billingStatus => change({ billingStatus })}
        />
        {text('dailyBudget', 'Daily Budget (USD)', { ...money, placeholder: 'e.g., 5' })}
        {text('totalBudget', 'Total Budget (USD)', { ...money, placeholder: 'e.g., 50' })}
      </Card>

      <Card title="Bidding (CPM/CPC + Competition)">
        {text('bidCpm', 'Base CPM (USD per 1,000 views)', { ...money, placeholder: '0.50' })}
        {text('bidCpc', 'Base CPC (USD per click)', { ...money, placeholder: '0.05' })}
        {text('bidMaxMultiplier', 'Max Competition Multiplier', {
          ...money,
          placeholder: '2.0',
          hint: 'Bidding increases by +10% per competing paid ad in the same placement+niche, capped by this value.',
        })}
        {text('bidNiche', 'Niche / Audience Key (optional)', {
          placeholder: 'e.g., relationships, dating, women_25_35',
          maxLength: 100,
          hint: 'Ads with the same niche compete with each other (bid goes up). Empty = general.',
        })}
      </Card>
      <Text variant="caption" color="secondary">
        * Required
      </Text>
    </FormSheet>
  )
}
