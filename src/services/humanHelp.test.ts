/*
 * Three replies come in turn, one unreadable, one without a way and one with a phone; only the
 * third fills `known`, so the fourth call asks for nothing.
 */
import { expect, test, vi } from 'vitest'
import { http } from '@/platform/http'
import { loadHumanContact } from './humanHelp'

test('the contact is asked for until a reply names a way, and then never again', async () => {
  const fetch = vi.spyOn(http, 'fetch')
  for (const body of ['<html>', '{"phone":""}', '{"phone":"0471"}']) fetch.mockResolvedValueOnce(new Response(body))
  await expect(loadHumanContact()).rejects.toThrow()
  expect(await loadHumanContact()).toEqual({ phone: null, wecom_url: null })
  await loadHumanContact()
  expect(await loadHumanContact()).toEqual({ phone: '0471', wecom_url: null })
  expect(fetch).toHaveBeenCalledTimes(3)
})
